/*
 * Draws the header of a daemon session from its summary: agent, title, and, if daemon information
 * exists, a view switch and a sync bar. The view switch keeps no state of its own: choosing a view
 * or an epoch only passes a session id to `onSelectSession`, and the bar shows the new choice once
 * `detail` describes that session. The last chat's id is handed in from outside because an epoch's
 * timeline alone doesn't tell which chat to go back to.
 */
import { Segmented } from '@renderer/components/controls/segmented';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import type { WorkspaceInputs } from '@renderer/pages/activity/strategies/activity-strategy';
import type { HollowmereSessionInfo } from '@shared/hollowmere';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Select, Tag } from 'antd';
import { chatToReturnTo, hollowmereEpochSessionId, syncShares } from './daemon-session';

type SessionBarProps = Pick<WorkspaceInputs, 'detail' | 'lastChatSessionId' | 'onSelectSession'>;

/** Shows the current chat or epoch, controls to switch to another, and its sync progress. */
export function SessionBar({ detail, lastChatSessionId, onSelectSession }: SessionBarProps) {
  const { agentName, hollowmere: session, title } = detail.summary;
  return (
    <header className="kx-daemon-bar" lang="zh-CN">
      <AgentAvatar agentId="hollowmere" name={agentName} size={19} />
      <b>{agentName}</b>
      <Tooltip content={title}>
        <span className="kx-daemon-bar__title">{title}</span>
      </Tooltip>
      {session?.instanceName && <Tag color="cyan">实例 · {session.instanceName}</Tag>}
      {session && (
        <>
          <ViewSwitch
            session={session}
            chatId={chatToReturnTo(lastChatSessionId)}
            onSelectSession={onSelectSession}
          />
          <SyncProgress session={session} />
        </>
      )}
    </header>
  );
}

interface ViewSwitchProps {
  session: HollowmereSessionInfo;
  /**
   * Null if there is no chat to return to, which disables the chat option while an epoch is shown.
   */
  chatId: string | null;
  onSelectSession: (sessionId: string) => void;
}

function ViewSwitch({ session, chatId, onSelectSession }: ViewSwitchProps) {
  const { availableEpochs, epoch, instanceName, viewMode } = session;
  const isEpoch = viewMode === 'epoch';
  // Without a list of epochs the current one is the only choice. An epoch of 0 is filtered out,
  // which leaves the list empty and hides the select.
  const epochs = availableEpochs.length > 0 ? availableEpochs : [epoch].filter(Boolean);
  // Shared by the view switch and the select, so both build the session id in the same way.
  const openEpoch = (number: number) => onSelectSession(hollowmereEpochSessionId(instanceName, number));
  return (
    <>
      <Segmented
        size="small"
        value={viewMode}
        options={[
          { value: 'chat', label: '对话窗口', disabled: isEpoch && !chatId },
          { value: 'epoch', label: '全局 Epoch 时间线', disabled: epoch <= 0 },
        ]}
        onChange={(mode) => {
          // Entering the timeline opens the session's current epoch. Going back needs a chat id,
          // so without one nothing happens.
          if (mode === 'epoch') openEpoch(epoch);
          else if (chatId) onSelectSession(chatId);
        }}
      />
      {isEpoch
        ? epochs.length > 0 && (
            <Select
              size="small"
              aria-label="Epoch"
              value={epoch}
              options={epochs.map((number) => ({ value: number, label: `Epoch #${number}` }))}
              onChange={openEpoch}
            />
          )
        : epoch > 0 && <small>当前认知周期 Epoch #{epoch}</small>}
    </>
  );
}

function SyncProgress({ session }: { session: HollowmereSessionInfo }) {
  // The archived and synced counts are shown even at 0, but the pending count only above 0 and the
  // archive time only if there is one.
  const { archivedAt, archivedCount, pendingCount, syncedCount } = session;
  // These shares are used directly as percentage widths, and a share of 0 draws no segment.
  const { archived, synced } = syncShares(session);
  return (
    <div className="kx-daemon-bar__sync">
      <small>
        {[
          `已归档 ${archivedCount}`,
          `已同步 ${syncedCount}`,
          pendingCount > 0 && `待同步 ${pendingCount}`,
          archivedAt && `最近归档 ${formatClockTime(archivedAt)}`,
        ]
          .filter(Boolean)
          .join(' · ')}
      </small>
      <div>
        {archived > 0 && <i data-stage="archived" style={{ width: `${archived}%` }} />}
        {synced > 0 && <i data-stage="synced" style={{ width: `${synced}%` }} />}
      </div>
    </div>
  );
}
