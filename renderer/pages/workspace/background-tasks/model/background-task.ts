import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import type { BackgroundTask } from '@workspace-ui/server/tasks';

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

export const normalizeTaskStatus = (status: string | undefined): TaskStatus =>
  TASK_STATUS_FILTERS.find((known) => known === status) ?? 'unknown';

export const isActiveTaskStatus = (status: string | undefined): boolean =>
  status === 'pending' || status === 'running' || status === 'cancelling';

export const isFinishedTask = (task: BackgroundTask): boolean =>
  FINISHED_TASK_STATUSES.includes(normalizeTaskStatus(task.status));

/**
 * Returns the resource that a failed task has stored without its index, which can be built again. Other work can
 * only be repeated where it was started, because the task doesn't say with which options.
 */
export function unindexedResource({ status, stage, task_type, resource_id, result }: BackgroundTask) {
  const isReindex = task_type === 'admin_reindex' || task_type === 'snapshot_restore_reindex';
  const isStored = ['add_resource', 'add_skill', 'connector_import'].includes(task_type ?? '');
  if (status !== 'failed' || !(isReindex || (isStored && stage === 'processing_queue'))) return undefined;
  const { root_uri, uri } = recordOrEmpty(result);
  return [resource_id, root_uri, uri]
    .map((value) => textOrNothing(value)?.trim())
    .find((value) => value?.startsWith('halvet://'));
}

/** Returns what the task works on: a `halvet://` URI, a web address or a session id. */
export function taskResourceKey({ resource_id, result }: BackgroundTask): string | undefined {
  const { root_uri, uri } = recordOrEmpty(result);
  return [resource_id, root_uri, uri].map((value) => textOrNothing(value)?.trim()).find(Boolean);
}

export const hasTaskDetail = (value: unknown): boolean =>
  value != null && (typeof value !== 'object' || Object.keys(value).length > 0);
