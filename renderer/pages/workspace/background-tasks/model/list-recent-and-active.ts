import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { type BackgroundTask, listTasks } from '@workspace-ui/server/tasks';
import { newestFirst } from './task-list';
import { taskTimestamp } from './task-times';

/** The most that the server lists. */
export const RECENT_LIMIT = 200;
export const FAILED_LIMIT = 20;

const FAILED_WITHIN_MS = 24 * 3_600_000;
const ACTIVE_STATUSES = ['pending', 'running', 'cancelling'];

/** Lists the latest tasks, and the active and failed ones that so many newer tasks have pushed out. */
export async function listRecentAndActive(
  client: KxClient,
  filters: { status?: string; taskType?: string },
  options: RequestOptions,
): Promise<BackgroundTask[]> {
  const list = (status = filters.status) =>
    listTasks(client, { ...filters, status, limit: RECENT_LIMIT }, options);
  const recent = await list();
  if (recent.length < RECENT_LIMIT || filters.status) return newestFirst(recent);
  const [failed = [], ...active] = await Promise.all(['failed', ...ACTIVE_STATUSES].map(list));
  const recentIds = new Set(recent.map(({ task_id }) => task_id));
  const pushedOut = newestFirst(failed)
    .filter((task) => !recentIds.has(task.task_id) && isOfLastDay(task))
    .slice(0, FAILED_LIMIT);
  const latest = await listLatestOf(client, pushedOut, options);
  // A task may have changed its status between the answers, and the later one holds.
  const all = [...recent, ...active.flat(), ...pushedOut, ...latest];
  return newestFirst([...new Map(all.map((task) => [task.task_id ?? task, task])).values()]);
}

/** Lists the newest task for each resource, which may have repeated a failed one with success. */
async function listLatestOf(
  client: KxClient,
  tasks: BackgroundTask[],
  options: RequestOptions,
): Promise<BackgroundTask[]> {
  const subjects = new Map(
    tasks.map(({ task_type, resource_id }) => [
      `${task_type} ${resource_id}`,
      { taskType: task_type, resourceId: resource_id },
    ]),
  );
  const lists = [...subjects.values()]
    .filter(({ resourceId }) => resourceId)
    .map((subject) => listTasks(client, { ...subject, limit: 1 }, options));
  return (await Promise.all(lists)).flat();
}

const isOfLastDay = (task: BackgroundTask) => (taskTimestamp(task) ?? 0) > Date.now() - FAILED_WITHIN_MS;
