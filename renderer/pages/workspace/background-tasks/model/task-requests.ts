/*
 * Lists, reads, cancels and restarts tasks through the proxy helpers. The two reading requests
 * accept an abort signal, while the changing ones go through `post`, which gives their callers a
 * record to destructure. A restart picks its endpoint from the task's type and the form of its
 * resource.
 */
import { proxyGetResult, proxyPostResult } from '@renderer/pages/workspace/server-requests/proxy-requests';
import { isPlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import { type BackgroundTask, parseTask } from './background-task';
import { normalizeTaskList } from './task-list';

export interface TaskListFilters {
  limit?: number;
  resourceId?: string;
  /** A status, or `all`. */
  status?: string;
  /** A task type, or `all`. */
  taskType?: string;
}

export interface TaskCancelResult {
  status?: string;
  taskId: string;
}

export interface RetryOutcome {
  /** Present when the server created no new task. */
  skippedReason?: string;
}

const REINDEX_PATH = '/api/v1/content/reindex';

export async function listTasks(
  { limit = 200, resourceId, status, taskType }: TaskListFilters = {},
  signal?: AbortSignal,
): Promise<BackgroundTask[]> {
  // `all` is a choice of the filter and not a value for the server, so it is left out of the query
  // like a missing filter.
  const chosen = (filter?: string) => (filter === 'all' ? undefined : filter);
  const params = {
    limit,
    resource_id: resourceId || undefined,
    status: chosen(status),
    task_type: chosen(taskType),
  };
  return normalizeTaskList(await proxyGetResult(ApiPaths.tasks, params, signal));
}

export async function getTaskDetail(taskId: string, signal?: AbortSignal): Promise<BackgroundTask> {
  const result = await proxyGetResult(ApiPathBuilders.task(taskId), { include_events: true }, signal);
  // Anything but an object is an error here, so the caller never gets an empty task in place of a
  // failed answer.
  if (!isPlainObject(result)) throw new Error('Invalid task detail response');
  return parseTask(result);
}

export async function cancelTask(taskId: string): Promise<TaskCancelResult> {
  const { status, task_id } = await post(ApiPathBuilders.taskCancel(taskId), {});
  // The requested id stands in when the answer names none, which keeps `taskId` always filled.
  return { status: textOrNothing(status), taskId: textOrNothing(task_id) ?? taskId };
}

/** Starts the task's work again; the server has no retry of its own. */
export async function retryTask({ task_id, task_type, resource_id }: BackgroundTask): Promise<RetryOutcome> {
  const resource = resource_id?.trim();
  if (!resource) throw new Error('Task has no associated resource ID to retry');
  // Sessions have to be handled first: their ids aren't web addresses and would otherwise be sent
  // to the reindex endpoint.
  if (task_type === 'session_commit') {
    const { status, reason } = await post(ApiPathBuilders.sessionCommit(resource), {});
    const isSkipped = status === 'skipped' || reason === 'no_messages';
    // `||` also replaces an empty reason, so a skipped commit can't look like a started one to a
    // caller that tests `skippedReason` for truth.
    return isSkipped ? { skippedReason: textOrNothing(reason) || 'skipped' } : {};
  }
  if (/^https?:\/\//.test(resource)) {
    await post(ApiPaths.resources, {
      path: resource,
      reason: `Re-queued task: ${task_id ?? 'unknown'}`,
      wait: false,
    });
  } else {
    await post(REINDEX_PATH, { uri: resource, wait: false });
  }
  return {};
}

async function post(path: string, body: object) {
  return recordOrEmpty(await proxyPostResult(path, { body }));
}
