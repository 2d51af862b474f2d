import { toError } from '@shared/thrown-values';
import { isAbortedRequest } from '@workspace-ui/client/aborted-request';
import { useEffect, useMemo, useState } from 'react';
import { resultOfTask } from '../automatic-commit/memory-commit-submitter';
import type { ConsoleChat } from '../use-console-chat';
import type { CommitSubmission } from './commit-submission';

export interface CommitReports {
  /** The messages are archived, but no memories were extracted from them. */
  onExtractionFailed(): void;
  onSkipped(reason: string | undefined, sessionId: string, messageId: string): void;
  onFailed(error: Error): void;
}

/** Sends the commits that the user asks for, and keeps the latest one of each session. */
export function useMemoryCommitRun(
  chat: ConsoleChat,
  { onExtractionFailed, onSkipped, onFailed }: CommitReports,
) {
  const { commitSession, getSessionCommitTask, sessionId } = chat;
  const { track } = chat.tracking;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each conversation and tracker has its own commits
  const owner = useMemo(() => ({ requests: new Map<string, AbortController>() }), [commitSession, track]);
  const [kept, setKept] = useState({ owner, bySession: new Map<string, CommitSubmission | undefined>() });
  useEffect(
    () => () => {
      for (const request of owner.requests.values()) request.abort();
    },
    [owner],
  );

  const run = async (messageId: string, retryUnconfirmed: boolean) => {
    if (!commitSession || !sessionId || owner.requests.has(sessionId)) return;
    const keep = (submission?: CommitSubmission) =>
      setKept((old) => ({
        owner,
        bySession: new Map(old.owner === owner ? old.bySession : []).set(sessionId, submission),
      }));
    const controller = new AbortController();
    owner.requests.set(sessionId, controller);
    keep({ messageId, status: 'pending' });
    try {
      // The button is offered beside an accepted automatic commit only if its task failed.
      const automatic = chat.memoryCommit?.result;
      if (automatic?.status === 'accepted') await chat.retryMemoryCommit(automatic.taskId);
      const answer = await commitSession(sessionId, controller.signal, { retryUnconfirmed });
      // An earlier commit has taken all messages. Only its task knows whether that gave any memories.
      const isEmpty = answer.status === 'skipped' && answer.reason === 'no_messages';
      const earlier = isEmpty ? await getSessionCommitTask?.(sessionId, controller.signal) : undefined;
      if (controller.signal.aborted) return;
      const result = earlier ? resultOfTask(earlier) : answer;
      if (result.status === 'skipped') {
        keep(earlier && { messageId, status: 'success' });
        onSkipped(result.reason, sessionId, messageId);
        return;
      }
      if (earlier && result.status === 'failed') {
        keep();
        onExtractionFailed();
        return;
      }
      if (result.status !== 'accepted' || !result.taskId.trim())
        throw new Error('Invalid session commit task ID');
      const taskKey = track({ id: result.taskId, kind: 'memory' }, { origin: 'memory-commit' });
      keep({ messageId, status: 'submitted', taskKey });
    } catch (error) {
      if (controller.signal.aborted) return;
      keep();
      if (!isAbortedRequest(error, chat.signal)) onFailed(toError(error));
    } finally {
      owner.requests.delete(sessionId);
    }
  };

  return { run, submission: kept.owner === owner && sessionId ? kept.bySession.get(sessionId) : undefined };
}
