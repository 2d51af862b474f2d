import { parseHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import type { TaskTracker } from '@workspace-ui/tasks/task-tracker';

export interface TaskActionContext {
  tracker: Pick<TaskTracker, 'requery'>;
  openUri(uri: string): void;
  /** Hides the notice permanently. */
  hide(): void;
  onHostAction?(action: string, task: TaskSnapshot): void;
}

/** Handles a button of a task notice. Actions that aren't built in go to the host. */
export function handleTaskNoticeAction(task: TaskSnapshot, action: string, context: TaskActionContext): void {
  if (action === 'requery') {
    context.tracker.requery(task.key);
  } else if (action === 'open-result' && task.uri) {
    if (hasFullySucceeded(task)) context.hide();
    const uri = parseHalvetUri(task.uri);
    if (uri) context.openUri(uri);
  } else {
    context.onHostAction?.(action, task);
  }
}

/** Whether every item succeeded, leaving nothing to retry. */
const hasFullySucceeded = ({ counts }: TaskSnapshot): boolean =>
  !counts || (counts.failed === 0 && counts.completed >= counts.total);
