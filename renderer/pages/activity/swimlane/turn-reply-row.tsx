import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { FoldText } from '@renderer/pages/activity/lanes/fold';
import { FLOW, LaneArrowOut, LaneGap } from '@renderer/pages/activity/lanes/lane-arrows';
import { LaneRow } from '@renderer/pages/activity/lanes/lane-stage';
import { LaneBadge, LaneStep } from '@renderer/pages/activity/lanes/lane-step';
import { AgentMark, Speech, SpeechEnd } from '@renderer/pages/activity/lanes/speech';
import type { TurnReplyInputs } from '@renderer/pages/activity/strategies/activity-strategy';
import type { SessionTurn } from '@shared/sessions';
import type { PluginMechanism } from './agent-hooks';
import { CommitCard } from './commit-card';
import { captureCall, captureStage, turnEndText } from './turn-commit';
import { UncommittedTurnCard } from './uncommitted-turn-card';

const REPLY_LIMIT = 180;

/** Shows a reply and how it was captured into memory. */
export function TurnReplyRow(props: TurnReplyInputs & PluginMechanism) {
  const { detail, turn, isLastTurn } = props;
  const { summary } = detail;
  const place = { commit: turn.commit, isLastTurn };
  const stage = captureStage(place);
  const call = captureCall(place, props);
  const isCommit = stage === 'committed';
  const times = new Set([turn.startedAt, turn.completedAt].map(formatClockTime).filter(Boolean));
  const tools = toolsLine(turn);
  const EndText = stage === 'missed' ? 'span' : 'b';
  return (
    <LaneRow
      dialog={
        <Speech mark={<AgentMark {...summary} />} name={summary.agentName} time={[...times].join(' – ')}>
          {tools && <small>{tools}</small>}
          <FoldText
            text={turn.assistantReply || '（该轮尚未记录最终文本回复）'}
            limit={REPLY_LIMIT}
            isOpen={props.isReplyExpanded}
            labels={['展开完整回复 ▾', '收起回复 ▴']}
            onToggle={props.onToggleReply}
          />
          <SpeechEnd end={<time>{formatClockTime(turn.completedAt || summary.updatedAt)}</time>}>
            <EndText data-stage={stage}>● {turnEndText(place, props)}</EndText>
          </SpeechEnd>
        </Speech>
      }
      bridge={
        <LaneStep>
          <LaneBadge>{call.sender}</LaneBadge>
          {stage === 'missed' ? (
            <>
              <small>本轮未记录捕获事件</small>
              <LaneGap />
            </>
          ) : (
            <>
              <LaneBadge tone={isCommit ? 'success' : undefined} isApi tooltip={call.tooltip}>
                {call.api}
              </LaneBadge>
              <LaneArrowOut color={isCommit ? FLOW.commit : FLOW.pending} dashed={!isCommit} />
              <small>{call.result}</small>
            </>
          )}
        </LaneStep>
      }
      memory={
        isLastTurn || turn.commit.committed ? <CommitCard {...props} /> : <UncommittedTurnCard {...props} />
      }
    />
  );
}

function toolsLine({ execCommandCount, subagentCount, subagentNames }: SessionTurn): string {
  if (execCommandCount <= 0 && subagentCount <= 0) return '';
  const names = subagentNames.length > 0 ? `（${subagentNames.join(' / ')}）` : '';
  const helpers = subagentCount > 0 ? ` · 调用 ${subagentCount} 个子 Agent${names}` : '';
  return `▸ 执行 ${execCommandCount} 次工具调用${helpers}`;
}
