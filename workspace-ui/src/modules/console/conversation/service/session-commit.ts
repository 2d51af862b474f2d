import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import type { ToolTask } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { isTerminalTaskStatus, TASK_STATUSES } from '@workspace-ui/tasks/task-model';
import type { MemoryCommitResult } from './bot-service';
import { archiveName, readSessionRecord, type SendRequest } from './session-record';

export async function commitChatSession(send: SendRequest, id: string): Promise<MemoryCommitResult> {
  const path = ApiPathBuilders.sessionCommit(id);
  const answer = recordOrEmpty(await send({ method: 'POST', path, body: { keep_recent_count: 0 } }));
  const taskId = textOrNothing(answer.task_id);
  if (answer.status === 'accepted' && taskId?.trim()) return { status: 'accepted', taskId };
  if (answer.status === 'skipped') return { status: 'skipped', reason: textOrNothing(answer.reason) };
  throw new Error('Invalid session commit response');
}

/** Returns the task that committed a session, unless messages were added since. */
export async function findSessionCommitTask(send: SendRequest, id: string): Promise<ToolTask | undefined> {
  const query = { task_type: 'session_commit', resource_id: id, limit: 1 };
  const [session, tasks] = await Promise.all([
    readSessionRecord(send, id),
    send({ method: 'GET', path: ApiPaths.tasks, query }),
  ]);
  if (!session.isEmpty) return undefined;

  const task = recordOrEmpty(Array.isArray(tasks) ? tasks[0] : undefined);
  const taskId = textOrNothing(task.task_id);
  const status = TASK_STATUSES.find((known) => known === task.status);
  if (taskId && status && !isTerminalTaskStatus(status)) return { id: taskId, kind: 'memory', status };
  if (!session.uri || session.archiveCount <= 0) return undefined;

  const name = archiveName(session.archiveCount);
  const archiveUri = `${session.uri}/history/${name}`;
  if (taskId && status === 'completed' && recordOrEmpty(task.result).archive_uri === archiveUri) {
    return { id: taskId, kind: 'memory', status };
  }
  // The server forgets old tasks, but the archive keeps the outcome.
  const archive = await send({ method: 'GET', path: ApiPathBuilders.sessionArchive(id, name) });
  const outcome = recordOrEmpty(archive).status;
  if (outcome === 'completed') return { id: archiveUri, kind: 'memory', status: outcome };
  if (outcome !== 'failed' && outcome !== 'cancelled') return undefined;
  return { id: taskId ?? archiveUri, kind: 'memory', status: outcome };
}
