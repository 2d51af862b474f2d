import './activity-page.css';
import '@ui-base/theme/visually-hidden.css';
import { unknownReason } from '@renderer/agent-model/held-assets';
import { useNotices } from '@renderer/components/actions/notices';
import { activeRemoteMachine } from '@renderer/components/machines/machine-entry';
import { SilentServer } from '@renderer/components/machines/silent-server';
import { UnreadMachine } from '@renderer/components/machines/unread-machine';
import { pickText } from '@renderer/language/pick-text';
import type { ActivityPageProps } from '@renderer/pages/page-props';
import { useWindowActivityPoll } from '@renderer/platform/window-activity/use-window-activity-poll';
import { useCallback, useDeferredValue, useState } from 'react';
import { DEFAULT_TURN_ORDER, toggleTurnOrder } from './lanes/turn-order';
import { NoSessions } from './no-sessions';
import { SessionTimeline } from './session-timeline';
import { ActivityTopBar } from './toolbar/activity-top-bar';
import { sessionDirOf } from './toolbar/session-dir';

/** The Activity page: shows what a machine's agents recalled, did and committed in each session. */
export function ActivityPage(props: ActivityPageProps) {
  const { detail, loading, selectedSessionId } = props;
  const [turnOrder, setTurnOrder] = useState(DEFAULT_TURN_ORDER);
  const [lastChatSessionId, setLastChatSessionId] = useState<string | null>(null);
  const { notifyFailure } = useNotices();
  useWindowActivityPoll(props.active, props.onAutoRefresh);

  const shown = detail?.summary;
  const isChat = shown?.agentId === 'hollowmere' && shown.hollowmere?.viewMode === 'chat';
  if (isChat && shown.id !== lastChatSessionId) setLastChatSessionId(shown.id);

  // Deferred, so that reloading a session doesn't block scrolling.
  const drawn = useDeferredValue(detail);
  const remote = activeRemoteMachine(props.machinesState);
  const selectSession = props.onSelectSession;
  const onSelectSession = useCallback(
    (sessionId: string) => notifyFailure(selectSession(sessionId)),
    [notifyFailure, selectSession],
  );
  const silence = unknownReason(props.sessions);
  const { sessionAgentFilter: filter, sessionFailuresByAgent: failures } = props;
  const unreadReason = filter === 'all' ? Object.values(failures)[0] : failures[filter];
  const onRefresh = () => notifyFailure(props.onRefresh());
  return (
    <>
      <ActivityTopBar
        {...props}
        kxSessionUri={sessionDirOf(detail, selectedSessionId)}
        turnOrder={turnOrder}
        onRefresh={onRefresh}
        onSelectAgentFilter={(agentId) => notifyFailure(props.onSelectAgentFilter(agentId))}
        onSelectSession={onSelectSession}
        onToggleTurnOrder={() => setTurnOrder(toggleTurnOrder)}
      />
      <h1 className="kx-visually-hidden">{pickText(props.language, '动态', 'Activity')}</h1>
      {props.sessionFailure && (
        <UnreadMachine
          language={props.language}
          machinesState={props.machinesState}
          reason={props.sessionFailure}
          hasOldLists={props.sessions.length > 0}
          isRetrying={loading}
          onRetry={onRefresh}
        />
      )}
      {silence !== undefined && (
        <SilentServer language={props.language} reason={silence} isRetrying={loading} onRetry={onRefresh} />
      )}
      {drawn?.turns.length ? (
        <SessionTimeline
          detail={drawn}
          isRemoteMachine={remote !== undefined}
          language={props.language}
          lastChatSessionId={lastChatSessionId}
          turnOrder={turnOrder}
          workspaceLabel={props.workspaceLabel}
          onSelectSession={onSelectSession}
        />
      ) : (
        !props.sessionFailure && (
          <NoSessions {...{ remote, loading, onRefresh }} unreadReason={unreadReason} />
        )
      )}
    </>
  );
}
