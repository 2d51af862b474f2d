/*
 * Commits a session to memory and later finds out what became of that commit. The lookup takes the
 * task list first, because it knows about running work, and falls back to the newest archive when
 * the task is gone or belongs to another commit.
 */
import { recordOrEmpty } from '@ui-base/records/plain-object';
import type { ToolTask } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { archiveName, commitSession, readArchiveStatus, readSession } from '@workspace-ui/server/sessions';
import { listTasks } from '@workspace-ui/server/tasks';
import { isTerminalTaskStatus, TASK_STATUSES } from '@workspace-ui/tasks/task-model';
import type { MemoryCommitResult } from '../../options/bot-service';
import type { SendRequest } from './send-request';

export async function commitChatSession(send: SendRequest, id: string): Promise<MemoryCommitResult> {
  const { status, taskId, reason } = await send((client, options) =>
    commitSession(client, id, { keepRecentCount: 0 }, options),
  );
  // An accepted commit without a task id could not be followed, so it falls through to the error.
  if (status === 'accepted' && taskId) return { status, taskId };
  if (status === 'skipped') return { status, reason };
  throw new Error('Invalid session commit response');
}

/** Returns the task that committed a session, unless messages were added since. */
export async function findSessionCommitTask(send: SendRequest, id: string): Promise<ToolTask | undefined> {
  const filters = { taskType: 'session_commit', resourceId: id, limit: 1 };
  // Neither request needs the other's answer, so both run at once.
  const [session, [task]] = await Promise.all([
    send((client, options) => readSession(client, id, options)),
    send((client, options) => listTasks(client, filters, options)),
  ]);
  if (!session.isEmpty) return undefined;

  const taskId = task?.task_id;
  // Narrows the server's text to a known status. An unknown one becomes undefined and is ignored
  // below.
  const status = TASK_STATUSES.find((known) => known === task?.status);
  if (taskId && status && !isTerminalTaskStatus(status)) return { id: taskId, kind: 'memory', status };
  if (!session.uri || session.archiveCount <= 0) return undefined;

  // Archives are numbered from 1, so the count is also the number of the newest: 3 gives
  // `archive_003`.
  const name = archiveName(session.archiveCount);
  const archiveUri = `${session.uri}/history/${name}`;
  // A completed task counts only if its result names the newest archive. Otherwise it may stem
  // from an earlier commit.
  if (taskId && status === 'completed' && recordOrEmpty(task.result).archive_uri === archiveUri) {
    return { id: taskId, kind: 'memory', status };
  }
  // The server forgets old tasks, but the archive keeps the outcome.
  const outcome = await send((client, options) => readArchiveStatus(client, id, name, options));
  // A completed task that matched has returned above, so the archive's URI serves as the id here.
  if (outcome === 'completed') return { id: archiveUri, kind: 'memory', status: outcome };
  if (outcome !== 'failed' && outcome !== 'cancelled') return undefined;
  return { id: taskId ?? archiveUri, kind: 'memory', status: outcome };
}
