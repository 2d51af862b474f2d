/*
 * Renders the harness's side of a turn: delegated tasks, then the reply or the reason for silence,
 * then the action calls, and finally the sync stage. The outcome and the stage are derived from
 * the turn first and then used as keys into tables of labels and colours. Long text and call
 * details open through `fold`, so this component holds no state of its own.
 */
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { FoldBar, FoldText } from '@renderer/pages/activity/lanes/fold';
import { AgentMark, Speech, SpeechEnd } from '@renderer/pages/activity/lanes/speech';
import type { FoldOf } from '@renderer/pages/activity/lanes/use-folds';
import { McpCallList } from '@renderer/pages/activity/mcp/mcp-call-list';
import { groupMcpCalls, summarizeToolNames } from '@renderer/pages/activity/mcp/mcp-calls';
import type { SessionTurn } from '@shared/sessions';
import { Tag } from 'antd';
import { REPLY_OUTCOMES, replyOutcomeOf } from './reply-outcome';
import { SYNC_STAGES, syncStageOf } from './sync-stages';

interface HarnessReplyProps {
  turn: SessionTurn;
  fold: FoldOf;
}

const REPLY_LIMIT = 180;

export function HarnessReply({ turn, fold }: HarnessReplyProps) {
  const { assistantReply, completedAt, hollowmere, startedAt } = turn;
  const outcome = replyOutcomeOf(turn);
  const isSilent = outcome === 'silent';
  const { color, label } = REPLY_OUTCOMES[outcome];
  // Takes only the action calls; the read calls of the same turn are listed in the inbound card.
  const { actionCalls } = groupMcpCalls(hollowmere?.mcpCalls);
  const stage = SYNC_STAGES[syncStageOf(turn)];
  // Kept in a variable because the bar toggles this fold and the call list is rendered only while
  // it is open.
  const actions = fold('actions');
  // A silent turn shows its reason if one was recorded. Any other turn without reply text, an
  // empty string included, shows the placeholder. The time in the header falls back from
  // completion to start, while the closing mark prefers the time of archiving.
  return (
    <Speech
      mark={<AgentMark agentId="hollowmere" agentName="Hollowmere" />}
      name="Hollowmere"
      note={<Tag color={color}>{label}</Tag>}
      time={formatClockTime(completedAt || startedAt)}
      isMuted={isSilent}
    >
      {hollowmere?.delegatedTasks?.map(({ id, title }) => (
        <div key={id} className="kx-daemon-task">
          <Tag color="blue">{id}</Tag>
          派发后台任务：{title}
        </div>
      ))}
      {isSilent ? (
        <p>{['按当前上下文判断保持沉默', hollowmere?.silentReason].filter(Boolean).join(' · ')}</p>
      ) : (
        <FoldText
          {...fold('reply')}
          text={assistantReply || '（处理中或该轮未产生公开文本回复）'}
          limit={REPLY_LIMIT}
          labels={['展开完整回复 ▾', '收起回复 ▴']}
        />
      )}
      {actionCalls.length > 0 && (
        <>
          <FoldBar {...actions} labels={['查看参数与返回 ▾', '收起 ▴']}>
            <b>MCP 动作调用 {actionCalls.length} 次</b> · {summarizeToolNames(actionCalls)}
          </FoldBar>
          {actions.isOpen && <McpCallList calls={actionCalls} kind="action" tagColor="blue" fold={fold} />}
        </>
      )}
      <SpeechEnd end={<time>{formatClockTime(hollowmere?.archivedAt || completedAt || startedAt)}</time>}>
        <b style={{ color: stage.color }}>● {stage.turnEnd}</b>
      </SpeechEnd>
    </Speech>
  );
}
