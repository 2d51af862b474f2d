import { useObservable } from '@ui-base/state/use-observable';
import { useShallowStable } from '@ui-base/state/use-shallow-stable';
import { useAnalytics } from '@workspace-ui/analytics/analytics-context';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import { useLeavingWork } from '@workspace-ui/context/leaving-context';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { taskKey } from '@workspace-ui/tasks/task-tracker';
import { useTaskTracking } from '@workspace-ui/tasks/use-task-tracking';
import { useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import type { ConversationOptions } from '../options/chat-options';
import { useAutomaticCommitTracking } from './automatic-commit/use-automatic-commit-tracking';
import { type ChatStoreOptions, ConsoleChatStore } from './engine/console-chat-store';
import { useHalvetBotService } from './service/use-halvet-bot-service';
import { useDisplayedConversation } from './use-displayed-conversation';

export type ConsoleChat = ReturnType<typeof useConsoleChat>;

/** Runs one conversation, and returns its state in display form together with its operations. */
export function useConsoleChat(options: ConversationOptions) {
  const { sessionId, enabled, initialMessages, persist, scopeKey, requestOptions, taskService } = options;
  const { service: native, signal, hasProvider } = useHalvetBotService(requestOptions, scopeKey);
  const service = options.service ?? native;
  // A host's service that can't commit borrows the server's operations.
  const committer = service.commitSession || !hasProvider ? service : native;
  const drafts = useDraftStore();
  const analytics = useAnalytics();
  const monitoring = useMonitoringFrame();
  const tracking = useTaskTracking({ requestOptions, scopeKey, taskService });

  const readCommitTask = useMemo(
    () => service.getSessionCommitTask?.bind(service) ?? committer.getSessionCommitTask?.bind(committer),
    [service, committer],
  );
  const { tracker, source, track } = tracking;
  const recoveryKey = options.autoMemoryCommit?.recoveryKey;
  const automaticCommit = useMemo((): ChatStoreOptions['automaticCommit'] => {
    if (recoveryKey === undefined) return undefined;
    const statusOf = (id: string) =>
      tracker.getSnapshot().find(({ key }) => key === taskKey(source, id))?.status;
    return {
      recoveryKey,
      readTask: readCommitTask,
      onAccepted: (id) => track({ id, kind: 'memory' }, { origin: 'memory-commit' }),
      resolveTask: (task) => ({ ...task, status: statusOf(task.id) ?? task.status }),
    };
  }, [recoveryKey, readCommitTask, tracker, source, track]);
  const commit = useMemo(() => committer.commitSession?.bind(committer), [committer]);
  const storeOptions = useShallowStable({
    sessionId,
    enabled,
    initialMessages,
    persist,
    signal,
    scopeKey,
    drafts,
    analytics,
    monitoring,
    commit,
    automaticCommit,
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new built-in service means a new scope or identity
  const store = useMemo(() => new ConsoleChatStore(service, storeOptions), [native, service, storeOptions]);

  const latestScope = useRef(scopeKey);
  useLayoutEffect(() => {
    latestScope.current = scopeKey;
  });
  useEffect(() => {
    store.start();
    return () => store.stop({ scopeChanged: latestScope.current !== scopeKey });
  }, [store, scopeKey]);

  useLeavingWork(store.finish, store.hasUnsavedMessages);
  useEffect(() => {
    window.addEventListener('beforeunload', store.keepUnfinished);
    return () => window.removeEventListener('beforeunload', store.keepUnfinished);
  }, [store]);

  const state = useObservable(store);
  useAutomaticCommitTracking(store, state, tracking);
  return {
    ...state,
    ...useDisplayedConversation(state, tracking, enabled),
    signal,
    service,
    tracking,
    canInterrupt: service.interrupt !== undefined,
    canSteer: service.steer !== undefined,
    commitSession: committer.commitSession && store.commitSession,
    getSessionCommitTask: readCommitTask,
    retryMemoryCommit: (taskId: string) => store.scheduler?.retry(taskId, false),
    leaveConversation: store.leaveConversation,
    send: store.send,
    abort: store.abort,
    interruptUnheard: store.interruptUnheard,
    reload: store.reload,
    setMessages: store.setMessages,
    selectSession: store.selectSession,
    forgetSession: store.forgetSession,
  };
}
