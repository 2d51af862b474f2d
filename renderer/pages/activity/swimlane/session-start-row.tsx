import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { FoldButton } from '@renderer/pages/activity/lanes/fold';
import { formatCount } from '@renderer/pages/activity/lanes/format-count';
import { LaneArrowBoth } from '@renderer/pages/activity/lanes/lane-arrows';
import { LaneRow } from '@renderer/pages/activity/lanes/lane-stage';
import { LaneBadge, LaneStep } from '@renderer/pages/activity/lanes/lane-step';
import { AgentMark, Speech } from '@renderer/pages/activity/lanes/speech';
import { MemoryCard } from '@renderer/pages/activity/memories/memory-card';
import type { SessionStartInputs } from '@renderer/pages/activity/strategies/activity-strategy';
import { SESSION_START_PREVIEW_CHARS } from '@shared/sessions';
import type { PluginMechanism } from './agent-hooks';

/** Shows the memory injected at the start of a session. */
export function SessionStartRow({
  detail: { cliVersion, sessionStart, summary },
  hooks,
  prefix,
  expanded,
  onToggleExpanded,
}: SessionStartInputs & PluginMechanism) {
  if (!sessionStart) return null;
  const { chars, fullText, preview, timestamp } = sessionStart;
  const hasText = chars > 0;
  const isCut = preview.length >= SESSION_START_PREVIEW_CHARS;
  return (
    <article className="kx-turn">
      <LaneRow
        dialog={
          <Speech
            mark={<AgentMark {...summary} />}
            name="会话启动"
            note={` · ${[summary.agentName, cliVersion].filter(Boolean).join(' ')}`}
            time={formatClockTime(timestamp)}
          />
        }
        bridge={
          <LaneStep>
            <LaneBadge>{`${prefix} · ${hooks.sessionStartHook}`}</LaneBadge>
            <LaneBadge isApi>{hooks.sessionStartApi}</LaneBadge>
            <LaneArrowBoth />
          </LaneStep>
        }
        memory={
          <MemoryCard
            tone="teal"
            title={`载入用户画像与记忆索引${hasText ? `（${formatCount(chars)} 字）` : ''}`}
            note={
              hasText && (
                <FoldButton isOpen={expanded} labels={['展开完整 ▾', '收起 ▴']} onToggle={onToggleExpanded} />
              )
            }
          >
            <div className="kx-fold-text" style={{ WebkitLineClamp: expanded ? undefined : 3 }}>
              {expanded ? fullText : `${preview}${isCut ? '…' : ''}`}
            </div>
          </MemoryCard>
        }
      />
    </article>
  );
}
