import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { isHalvetUri } from '@ui-base/resource-uri/halvet-uri';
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

const IMPORT_TYPES = ['add_resource', 'add_skill', 'connector_import'];
const REINDEX_TYPES = ['admin_reindex', 'snapshot_restore_reindex'];

const FINISHED_TASK_STATUSES: readonly TaskStatus[] = ['completed', 'failed', 'cancelled'];

export const normalizeTaskStatus = (status: string | undefined): TaskStatus =>
  TASK_STATUS_FILTERS.find((known) => known === status) ?? 'unknown';

export const isActiveTaskStatus = (status: string | undefined): boolean =>
  status === 'pending' || status === 'running' || status === 'cancelling';

export const isFinishedTask = (task: BackgroundTask): boolean =>
  FINISHED_TASK_STATUSES.includes(normalizeTaskStatus(task.status));

/**
 * Returns what a retry of the task has to index, if only its indexing failed. Other tasks can't be retried, because
 * the server doesn't tell what they were started with.
 */
export function retryUri(task: BackgroundTask): string | undefined {
  const { status, stage, task_type = '' } = task;
  const isStored = IMPORT_TYPES.includes(task_type) && stage?.trim() === 'processing_queue';
  const canRetry = status === 'failed' && (isStored || REINDEX_TYPES.includes(task_type));
  return canRetry ? resourceKeys(task).find(isHalvetUri) : undefined;
}

/** Returns what the task works on: a `halvet://` URI, a web address or a session id. */
export const taskResourceKey = (task: BackgroundTask): string | undefined => resourceKeys(task)[0];

function resourceKeys({ resource_id, result }: BackgroundTask): string[] {
  const { root_uri, uri } = recordOrEmpty(result);
  return [resource_id, root_uri, uri].flatMap((value) => textOrNothing(value)?.trim() || []);
}

export const hasTaskDetail = (value: unknown): boolean =>
  value != null && (typeof value !== 'object' || Object.keys(value).length > 0);
