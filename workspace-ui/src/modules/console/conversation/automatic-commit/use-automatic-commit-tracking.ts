import { taskKey } from '@workspace-ui/tasks/task-tracker';
import { useEffect } from 'react';
import type { ConsoleChatStore } from '../engine/console-chat-store';
import type { ConversationState } from '../engine/conversation-state';
import { findCommitCandidate } from '../memory/find-commit-candidate';
import type { Tracking } from '../use-displayed-conversation';

/** Follows the task of an automatic commit, and reopens the commit if the task fails or is lost. */
export function useAutomaticCommitTracking(
  store: ConsoleChatStore,
  { memoryCommit, messages }: ConversationState,
  { tasks, source, track }: Tracking,
): void {
  const tracked = (id?: string) => (id ? tasks.find(({ key }) => key === taskKey(source, id)) : undefined);
  const taskId = memoryCommit?.result?.status === 'accepted' ? memoryCommit.result.taskId : undefined;
  const task = tracked(taskId);
  const isNotFound = task?.queryError?.code === 'not-found';
  const hasFailed = task?.status === 'failed' || task?.status === 'cancelled';

  useEffect(() => {
    if (taskId) track({ id: taskId, kind: 'memory' }, { origin: 'memory-commit' });
  }, [taskId, track]);
  useEffect(() => {
    if (taskId && (isNotFound || hasFailed)) store.scheduler?.retry(taskId, isNotFound).catch(() => {});
  }, [store, taskId, isNotFound, hasFailed]);

  // The turn's own memory task holds the idle timer back for as long as it runs.
  const turnTaskStatus = store.scheduler && tracked(findCommitCandidate(messages).memoryTask?.id)?.status;
  useEffect(() => {
    if (turnTaskStatus) store.scheduler?.updateIdleTimer();
  }, [store, turnTaskStatus]);
}
