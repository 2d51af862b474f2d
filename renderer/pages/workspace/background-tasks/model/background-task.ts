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
