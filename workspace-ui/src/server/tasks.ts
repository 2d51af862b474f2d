import { recordsIn } from '@shared/untyped-input';
import { isPlainObject, type PlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { get, post } from './requests';
import { filledText, requireList, requireRecord, requireText } from './response-fields';

/** Epoch seconds, epoch milliseconds or a date-time text. */
export type WireTime = number | string;

export interface TaskExecutionEvent {
  message?: string;
  error?: string;
  stage?: string;
  status?: string;
  operation?: string;
  event_type?: string;
  timestamp?: WireTime;
  timestamp_iso?: string;
}

/** A server task, with the field names of the wire. */
export interface BackgroundTask {
  task_id?: string;
  task_type?: string;
  status?: string;
  stage?: string;
  resource_id?: string;
  result?: unknown;
  error?: string;
  meta?: unknown;
  created_at?: WireTime;
  updated_at?: WireTime;
  created_at_iso?: string;
  updated_at_iso?: string;
  /** Without the time in the queue. */
  processing_seconds?: number;
  /** Only in the response for a single task. */
  execution_events?: { events: TaskExecutionEvent[] };
}

interface TaskFilters {
  limit?: number;
  /** The task's subject: a URI, a web address or a session id. */
  resourceId?: string;
  status?: string;
  taskType?: string;
}

/** Lists the latest tasks, newest first. */
export async function listTasks(
  client: KxClient,
  { limit, resourceId, status, taskType }: TaskFilters,
  options?: RequestOptions,
): Promise<BackgroundTask[]> {
  const query = { limit, resource_id: resourceId, status, task_type: taskType };
  const result = await get(client, ApiPaths.tasks, query, options);
  const list = Array.isArray(result) ? result : recordOrEmpty(result).tasks;
  return requireList(list, 'list of tasks').filter(isPlainObject).map(parseTask);
}

export async function readTask(
  client: KxClient,
  taskId: string,
  { withEvents }: { withEvents?: true } = {},
  options?: RequestOptions,
): Promise<BackgroundTask> {
  const query = { include_events: withEvents };
  const task = requireRecord(await get(client, ApiPathBuilders.task(taskId), query, options), 'task');
  requireText(task.task_id, 'task');
  return parseTask(task);
}

/** Asks the server to cancel a task. It may still complete. */
export async function cancelTask(
  client: KxClient,
  taskId: string,
  options?: RequestOptions,
): Promise<{ taskId: string; status: string }> {
  const answer = await post(client, ApiPathBuilders.taskCancel(taskId), {}, options);
  const { task_id, status } = requireRecord(answer, 'confirmation');
  return { taskId: requireText(task_id, 'confirmation'), status: filledText(status) ?? '' };
}

/** A text field of another type counts as missing. */
function parseTask(record: PlainObject): BackgroundTask {
  const { events } = recordOrEmpty(record.execution_events);
  return {
    ...record,
    task_id: textOrNothing(record.task_id),
    task_type: textOrNothing(record.task_type),
    stage: textOrNothing(record.stage),
    resource_id: textOrNothing(record.resource_id),
    error: textOrNothing(record.error),
    execution_events: { events: recordsIn(events) },
  };
}
