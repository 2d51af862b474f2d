import { useTranslationRevision } from '@ui-base/language/locale-context';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { inheritSpans } from '@workspace-ui/monitoring/data-spans';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { isTerminalTaskStatus, type TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { taskKey } from '@workspace-ui/tasks/task-tracker';
import { useMemo } from 'react';
import type { ConsoleChat } from '../use-console-chat';
import { COMMIT_ACTION_KEY, type CommitStatus, withCommitAction } from './commit-session-action';
import type { CommitSubmission } from './commit-submission';
import { type CommitCandidate, findCommitCandidate } from './find-commit-candidate';
import { useCommitNotices } from './use-commit-notices';
import { useCommitStateRestore } from './use-commit-state-restore';
import { useMemoryCommitRun } from './use-memory-commit-run';

/** Adds the button that extracts long-term memory to the last answer. */
export function useMemoryCommitAction(
  chat: ConsoleChat,
  messages: readonly HalvetBotMessage[],
  enabled: boolean,
) {
  const revision = useTranslationRevision();
  const frame = useMonitoringFrame();
  const isAtRest = chat.status === 'idle' && chat.responseComplete !== false && !chat.signal?.aborted;
  const isOffered = Boolean(enabled && isAtRest && chat.commitSession && chat.sessionId);
  const candidate = useMemo(() => findCommitCandidate(isOffered ? messages : []), [isOffered, messages]);

  const commit = useStableCallback((messageId: string, retryUnconfirmed: boolean): void => {
    if (messageId === targetId && status === 'idle') void manual.run(messageId, retryUnconfirmed);
  });
  const { reports, feedback } = useCommitNotices((messageId) => commit(messageId, true));
  const manual = useMemoryCommitRun(chat, reports);

  const known = knownSubmission(chat, candidate, manual.submission);
  const taskOf = (submission?: CommitSubmission) =>
    chat.tracking.tasks.find(({ key }) => key === submission?.taskKey);
  const knownTask = taskOf(known);
  const missingTaskId = knownTask?.queryError?.code === 'not-found' ? knownTask.id : undefined;
  const isKnown = known !== undefined || candidate.memoryWritten;
  const { isRestoring, restored } = useCommitStateRestore({
    chat,
    messageId: candidate.id,
    isKnown,
    missingTaskId,
  });
  const submission = known && !missingTaskId ? known : restored;
  const status = candidate.memoryWritten ? 'success' : commitStatus(submission, taskOf(submission));
  const targetId = isRestoring ? undefined : candidate.id;

  return {
    // biome-ignore lint/correctness/useExhaustiveDependencies: the label changes with the language
    messages: useMemo(() => {
      if (!targetId) return messages;
      const offered = messages.map((each) => (each.id === targetId ? withCommitAction(each, status) : each));
      return inheritSpans(frame, offered, messages);
    }, [messages, targetId, status, frame, revision]),
    /** Returns false for an action that is not the commit. */
    onMessageAction(messageId: string, key: string): boolean {
      const isCommit = key === COMMIT_ACTION_KEY && candidate.id !== undefined;
      if (isCommit) commit(messageId, false);
      return isCommit;
    },
    feedback,
  };
}

function knownSubmission(
  { tracking, memoryCommit }: ConsoleChat,
  { id: messageId, memoryTask }: CommitCandidate,
  manual: CommitSubmission | undefined,
): CommitSubmission | undefined {
  if (!messageId) return undefined;
  const submitted = (id: string): CommitSubmission => ({
    messageId,
    status: 'submitted',
    taskKey: taskKey(tracking.source, id),
  });
  if (memoryCommit?.result?.status === 'accepted') return submitted(memoryCommit.result.taskId);
  if (memoryCommit) return { messageId, status: memoryCommit.result ? 'success' : 'pending' };
  if (manual?.messageId === messageId) return manual;
  return memoryTask && submitted(memoryTask.id);
}

function commitStatus(submission?: CommitSubmission, task?: TaskSnapshot): CommitStatus {
  if (task?.status === 'completed') return 'success';
  // After a failed or cancelled task the user may commit again.
  return isTerminalTaskStatus(task?.status) ? 'idle' : (submission?.status ?? 'idle');
}
