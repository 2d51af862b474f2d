import { isTerminalTaskStatus } from '@workspace-ui/tasks/task-model';
import { useEffect, useMemo, useState } from 'react';
import type { ConsoleChat } from '../use-console-chat';
import type { CommitSubmission } from './commit-submission';

interface CommitRestoreOptions {
  chat: ConsoleChat;
  messageId: string | undefined;
  /** The action already knows of a commit, or the turn wrote memory. */
  isKnown: boolean;
  /** The commit's task, if the server no longer finds it. */
  missingTaskId: string | undefined;
}

const RETRY_MS = 5000;

/** Asks the server whether a loaded conversation has been committed already. */
export function useCommitStateRestore({ chat, messageId, isKnown, missingTaskId }: CommitRestoreOptions) {
  const { sessionId, historyKey, getSessionCommitTask: read } = chat;
  const { track } = chat.tracking;
  const isLoaded = historyKey !== undefined && chat.responseComplete === undefined;
  const isWanted = missingTaskId !== undefined || (isLoaded && !isKnown);
  const lookup = useMemo(
    () =>
      isWanted && read && sessionId && messageId
        ? { read, sessionId, messageId, missingTaskId, historyKey }
        : undefined,
    [isWanted, read, sessionId, messageId, missingTaskId, historyKey],
  );
  const [answer, setAnswer] = useState<{ lookup: unknown; submission?: CommitSubmission }>();

  useEffect(() => {
    if (!lookup) return;
    const { messageId, missingTaskId } = lookup;
    const controller = new AbortController();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const settle = (submission?: CommitSubmission, repeats = false) => {
      if (controller.signal.aborted) return;
      setAnswer({ lookup, submission });
      if (repeats) timer = setTimeout(ask, RETRY_MS);
    };
    const ask = async () => {
      try {
        const task = await lookup.read(lookup.sessionId, controller.signal);
        controller.signal.throwIfAborted();
        if (task?.status === 'completed') settle({ messageId, status: 'success' });
        else if (!task || isTerminalTaskStatus(task.status)) settle();
        else
          settle(
            { messageId, status: 'submitted', taskKey: track(task, { origin: 'memory-commit' }) },
            task.id === missingTaskId,
          );
      } catch {
        if (missingTaskId) settle({ messageId, status: 'submitted' }, true);
        else settle();
      }
    };
    void ask();
    return () => {
      controller.abort();
      clearTimeout(timer);
    };
  }, [lookup, track]);

  const isAnswered = lookup !== undefined && answer?.lookup === lookup;
  return {
    isRestoring: lookup !== undefined && !isAnswered,
    restored: isAnswered ? answer.submission : undefined,
  };
}
