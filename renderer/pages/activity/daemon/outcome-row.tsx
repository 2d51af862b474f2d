/*
 * Fills one lane row for a turn's outcome: the reply on the dialog side, the sync card on the
 * memory side, and between them the steps that link the two. The middle part combines two sources,
 * the successful memory writes among the turn's MCP calls and the texts of its sync stage. The
 * write step appears only if a write succeeded, while the sync step is always drawn.
 */
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { FLOW, LaneArrowOut } from '@renderer/pages/activity/lanes/lane-arrows';
import { LaneRow } from '@renderer/pages/activity/lanes/lane-stage';
import { LaneBadge, LaneStep } from '@renderer/pages/activity/lanes/lane-step';
import { groupMcpCalls } from '@renderer/pages/activity/mcp/mcp-calls';
import type { SessionTurn } from '@shared/sessions';
import type { DaemonOutcomeRowProps } from './archive-panel';
import { HarnessReply } from './harness-reply';
import { SyncCard } from './sync-card';
import { SYNC_STAGES, syncStageOf } from './sync-stages';

/** Shows how a message was handled, and the turn's sync progress. */
export function DaemonOutcomeRow(props: DaemonOutcomeRowProps) {
  const { turn, fold } = props;
  return (
    <LaneRow
      dialog={<HarnessReply turn={turn} fold={fold} />}
      bridge={<OutcomeBridge turn={turn} />}
      memory={<SyncCard {...props} />}
    />
  );
}

function OutcomeBridge({ turn }: { turn: SessionTurn }) {
  // Failed or unfinished writes are dropped here, so the badge counts only what was really stored.
  const stored = groupMcpCalls(turn.hollowmere?.mcpCalls).kxWriteCalls.filter(
    ({ status }) => status === 'ok',
  );
  const [firstWrite] = stored;
  // Only the first tool is named: three successful writes give its name followed by " +2", while
  // the second badge states all 3.
  const more = stored.length > 1 ? ` +${stored.length - 1}` : '';
  const stage = syncStageOf(turn);
  const { daemonResult, daemonStep, flow, tone } = SYNC_STAGES[stage];
  // A recorded archive time takes precedence over the stage when the small text below is chosen.
  const archivedAt = turn.hollowmere?.archivedAt;
  return (
    <>
      {firstWrite && (
        <LaneStep>
          <LaneBadge>{`MCP · ${firstWrite.toolName}${more}`}</LaneBadge>
          <LaneBadge tone="success">{`主动沉淀 ${stored.length} 项记忆`}</LaneBadge>
          <LaneArrowOut color={FLOW.commit} />
        </LaneStep>
      )}
      <LaneStep>
        <LaneBadge>{`Daemon · ${daemonStep}`}</LaneBadge>
        <LaneBadge tone={tone}>{daemonResult}</LaneBadge>
        <LaneArrowOut color={flow} dashed={stage === 'pending'} />
        <small>
          {archivedAt
            ? `归档于 ${formatClockTime(archivedAt)}`
            : stage === 'synced'
              ? '达 24k tokens 自动归档'
              : '已写入本地认知日志'}
        </small>
      </LaneStep>
    </>
  );
}
