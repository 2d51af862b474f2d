import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { type BackgroundTask, listTasks } from '@workspace-ui/server/tasks';
import { newestFirst } from './task-list';

/** The most that the server lists. */
export const RECENT_LIMIT = 200;

const ACTIVE_STATUSES = ['pending', 'running', 'cancelling'];

/** Lists the latest tasks, and the active ones that so many newer tasks have pushed out. */
export async function listRecentAndActive(
  client: KxClient,
  filters: { status?: string; taskType?: string },
  options: RequestOptions,
): Promise<BackgroundTask[]> {
  const list = (status = filters.status) =>
    listTasks(client, { ...filters, status, limit: RECENT_LIMIT }, options);
  const recent = await list();
  if (recent.length < RECENT_LIMIT || filters.status) return newestFirst(recent);
  const active = (await Promise.all(ACTIVE_STATUSES.map(list))).flat();
  // A task may have changed its status between the two answers, and the later one holds.
  const byId = new Map([...recent, ...active].map((task) => [task.task_id ?? task, task]));
  return newestFirst([...byId.values()]);
}
