import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { FoldButton, FoldText } from '@renderer/pages/activity/lanes/fold';
import { FLOW, LaneArrowIn, LaneArrowOut, LaneGap } from '@renderer/pages/activity/lanes/lane-arrows';
import { LaneRow } from '@renderer/pages/activity/lanes/lane-stage';
import { LaneBadge, LaneStep } from '@renderer/pages/activity/lanes/lane-step';
import { Speech, SpeechEnd, UserMark } from '@renderer/pages/activity/lanes/speech';
import { MemoryCard } from '@renderer/pages/activity/memories/memory-card';
import { RecalledMemories } from '@renderer/pages/activity/memories/recalled-memories';
import type { TurnRecallInputs } from '@renderer/pages/activity/strategies/activity-strategy';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import type { PluginMechanism } from './agent-hooks';
import { describeRecall } from './turn-recall';

const PROMPT_LIMIT = 160;
const CONTENT_LIMIT = 80;

/** Shows a prompt and the memories recalled for it. */
export function TurnRecallRow(props: TurnRecallInputs & PluginMechanism) {
  const { turn, hooks, prefix, isPromptExpanded, isInjectedExpanded } = props;
  const recall = describeRecall(turn, props);
  const badge = <LaneBadge>{`${prefix} · ${hooks.recallHook}`}</LaneBadge>;
  return (
    <LaneRow
      dialog={
        <Speech mark={<UserMark />} name="你" time={formatClockTime(turn.startedAt)} isAnswered>
          <FoldText
            text={turn.userPrompt}
            limit={PROMPT_LIMIT}
            isOpen={isPromptExpanded}
            labels={['展开完整提问 ▾', '收起提问 ▴']}
            onToggle={props.onTogglePrompt}
          />
          <small>{recall.hint}</small>
          {recall.isRecalled && (
            <SpeechEnd
              end={
                turn.injectedFullText && (
                  <FoldButton
                    isOpen={isInjectedExpanded}
                    labels={['查看注入原文 ▾', '收起原文 ▴']}
                    onToggle={props.onToggleInjected}
                  />
                )
              }
            >
              <b>↳ 已注入到本轮上下文</b> · {recall.injected}
            </SpeechEnd>
          )}
          {isInjectedExpanded && <pre className="kx-raw-text">{turn.injectedFullText}</pre>}
        </Speech>
      }
      bridge={
        recall.isRecalled ? (
          <>
            <LaneStep>
              {badge}
              <LaneBadge tone="accent" isApi tooltip={`${hooks.recallApi} · query: ${turn.searchQuery}`}>
                {hooks.recallApi}
              </LaneBadge>
              <Tooltip content={turn.searchQuery}>
                <small>query: {turn.searchQuery}</small>
              </Tooltip>
              <LaneArrowOut color={FLOW.ask} />
            </LaneStep>
            <LaneStep>
              <LaneBadge tone="teal">{recall.returned}</LaneBadge>
              <LaneArrowIn color={FLOW.inject} />
            </LaneStep>
          </>
        ) : (
          <LaneStep>
            {badge}
            <small>本轮未触发检索</small>
            <LaneGap />
          </LaneStep>
        )
      }
      memory={
        <MemoryCard tone="teal" title={recall.title}>
          {recall.note && <p>{recall.note}</p>}
          <RecalledMemories
            items={turn.recalledItems}
            noun="返回结果"
            contentLimit={CONTENT_LIMIT}
            all={{ isOpen: props.showAllHits, onToggle: props.onToggleAllHits }}
            foldOf={({ uri }) => {
              const key = `${props.turnKey}:${uri}`;
              return { isOpen: props.expandedHitKeys.has(key), onToggle: () => props.onToggleHit(key) };
            }}
          >
            {({ directory, memoryType }) => (
              <>
                {memoryType} · <code>{directory}</code>
              </>
            )}
          </RecalledMemories>
        </MemoryCard>
      }
    />
  );
}
