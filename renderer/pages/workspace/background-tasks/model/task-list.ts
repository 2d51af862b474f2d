import type { BackgroundTask } from '@workspace-ui/server/tasks';
import { taskResourceKey } from './background-task';
import { averageTaskSeconds, taskTimestamp } from './task-times';

export interface TaskKpis {
  total: number;
  completed: number;
  /** Includes the tasks that are being cancelled. */
  running: number;
  pending: number;
  failed: number;
  /** In percent. */
  successRate: number;
  avgSec?: number;
}

export const newestFirst = (tasks: readonly BackgroundTask[]): BackgroundTask[] =>
  tasks.toSorted((a, b) => (taskTimestamp(b) ?? 0) - (taskTimestamp(a) ?? 0));

/** Each of these tasks is work of its own, whatever came before on the same resource. */
const NEVER_MERGED = ['compile', 'session_commit'];

/** Keeps the first task of each type and resource. */
export function dedupeTasks(tasks: readonly BackgroundTask[]): BackgroundTask[] {
  const seen = new Set<string>();
  return tasks.filter((task, index) => {
    const resource = NEVER_MERGED.includes(task.task_type ?? '') ? undefined : taskResourceKey(task);
    const key = resource
      ? `res:${task.task_type ?? ''}:${resource}`
      : `task:${task.task_id ?? `anon-${index}`}`;
    return !seen.has(key) && seen.add(key);
  });
}

export function taskKpis(tasks: readonly BackgroundTask[]): TaskKpis {
  const count = (...statuses: string[]) =>
    tasks.filter(({ status = '' }) => statuses.includes(status)).length;
  return {
    total: tasks.length,
    completed: count('completed'),
    running: count('running', 'cancelling'),
    pending: count('pending'),
    failed: count('failed'),
    successRate: tasks.length ? (count('completed') / tasks.length) * 100 : 100,
    avgSec: averageTaskSeconds(tasks),
  };
}
