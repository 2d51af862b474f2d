import type { UiLocale } from '@ui-base/language/ui-language';
import { isTerminalTaskStatus, type TaskSnapshot } from '@workspace-ui/tasks/task-model';
import type { TaskNoticeContent } from './task-notice-content';

/** Lets a host customise the notices of its tasks. */
export interface TaskNoticeOptions {
  /** Tasks with the same key share one notice. */
  getKey?(task: TaskSnapshot): string | undefined;
  /** True for a task that the host shows itself. */
  delegate?(task: TaskSnapshot): boolean;
  /** Overrides the default content. Returning null shows no notice. */
  content?(context: {
    locale: UiLocale;
    task: TaskSnapshot;
    defaults: TaskNoticeContent;
  }): TaskNoticeContent | null | undefined;
  onAction?(action: string, task: TaskSnapshot): void;
}

/** Selects the task that each notice shows, by notice key. */
export function selectTaskNotices(
  tasks: readonly TaskSnapshot[],
  hideCommandTasks: boolean,
  { getKey, delegate }: TaskNoticeOptions,
): Map<string, TaskSnapshot> {
  const selected = new Map<string, TaskSnapshot>();
  for (const task of tasks) {
    if (!needsNotice(task, hideCommandTasks) || delegate?.(task)) continue;
    const key = getKey?.(task) || task.key;
    const rival = selected.get(key);
    if (!rival || weight(task) > weight(rival)) selected.set(key, task);
  }
  return selected;
}

/** A task whose progress is already visible needs a notice only when it ends. */
function needsNotice(task: TaskSnapshot, hideCommandTasks: boolean): boolean {
  const { kind, status, origins, queryError } = task;
  if (kind === 'compile' && !status && !queryError) return false;
  if (hideCommandTasks && origins[0] === 'command') return false;
  if (origins.every((origin) => origin === 'command')) return false;
  return (
    origins.includes('host') ||
    (kind !== 'resource' && origins.includes('tool')) ||
    isTerminalTaskStatus(status) ||
    queryError !== undefined
  );
}

const weight = ({ status, uri, queryError }: TaskSnapshot): number =>
  (isTerminalTaskStatus(status) ? 4 : 0) + (uri ? 2 : 0) + (queryError ? 0 : 1);
