import { parseHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import type { TaskTracker } from '@workspace-ui/tasks/task-tracker';

export interface TaskActionContext {
  tracker: Pick<TaskTracker, 'requery'>;
  openUri(uri: string): void;
  /** Takes the notice away for good. */
  hide(): void;
  onHostAction?(action: string, task: TaskSnapshot): void;
}

/** What a button of a task's notice does; what isn't built in is the host's. */
export function handleTaskNoticeAction(task: TaskSnapshot, action: string, context: TaskActionContext): void {
  if (action === 'requery') {
    context.tracker.requery(task.key);
  } else if (action === 'open-result' && task.uri) {
    if (isWhollyDone(task)) context.hide();
    const uri = parseHalvetUri(task.uri);
    if (uri) context.openUri(uri);
  } else {
    context.onHostAction?.(action, task);
  }
}

/** Otherwise there is something left to retry. */
const isWhollyDone = ({ counts }: TaskSnapshot): boolean =>
  !counts || (counts.failed === 0 && counts.completed >= counts.total);
