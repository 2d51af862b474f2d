import { recordsIn } from '@shared/untyped-input';
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';

export const TASK_TYPE_FILTERS = [
  'add_resource',
  'session_commit',
  'add_skill',
  'compile',
  'connector_import',
  'admin_reindex',
  'snapshot_restore_reindex',
] as const;
export const TASK_STATUS_FILTERS = [
  'running',
  'pending',
  'cancelling',
  'completed',
  'failed',
  'cancelled',
] as const;

export type TaskStatus = (typeof TASK_STATUS_FILTERS)[number] | 'unknown';

const FINISHED_TASK_STATUSES: readonly TaskStatus[] = ['completed', 'failed', 'cancelled'];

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
  created_at?: WireTime;
  updated_at?: WireTime;
  created_at_iso?: string;
  updated_at_iso?: string;
  /** Without the time in the queue. */
  processing_seconds?: number;
  /** Only in the response for a single task. */
  execution_events?: { events: TaskExecutionEvent[] };
}

/** Reads a task of a response. A text field of another type counts as missing. */
export function parseTask(record: Record<string, unknown>): BackgroundTask {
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

export const normalizeTaskStatus = (status: string | undefined): TaskStatus =>
  TASK_STATUS_FILTERS.find((known) => known === status) ?? 'unknown';

export const isActiveTaskStatus = (status: string | undefined): boolean =>
  status === 'pending' || status === 'running' || status === 'cancelling';

export const isFinishedTask = (task: BackgroundTask): boolean =>
  FINISHED_TASK_STATUSES.includes(normalizeTaskStatus(task.status));

/** A retry would index again what a deletion was meant to remove, and has nothing to compile. */
export const canRetryTask = ({ status, resource_id, task_type }: BackgroundTask): boolean =>
  status === 'failed' && !!resource_id && task_type !== 'fs_rm' && task_type !== 'compile';

/** Returns what the task works on: a `halvet://` URI, a web address or a session id. */
export function taskResourceKey({ resource_id, result }: BackgroundTask): string | undefined {
  const { root_uri, uri } = recordOrEmpty(result);
  return [resource_id, root_uri, uri].map((value) => textOrNothing(value)?.trim()).find(Boolean);
}

export const hasTaskDetail = (value: unknown): boolean =>
  value != null && (typeof value !== 'object' || Object.keys(value).length > 0);
