/*
 * Gives the task views their retry and cancel actions along with the state of the buttons. Both
 * actions go through `run`, which ties the call to the task's id and action and turns a rejection
 * into an error toast.
 */
import { useNotices } from '@renderer/components/actions/notices';
import { useBusyButtons } from '@renderer/components/actions/use-busy-buttons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { reindex } from '@workspace-ui/server/content';
import { type BackgroundTask, cancelTask } from '@workspace-ui/server/tasks';
import { retryUri } from './model/background-task';

export type TaskActions = ReturnType<typeof useTaskActions>;

/** Retries and cancels tasks, and reports each outcome in a toast. `onTaskMutated` follows every change. */
export function useTaskActions(language: InterfaceLanguage, onTaskMutated: () => void) {
  const text = textIn(language);
  const { toast } = useNotices();
  const client = useClientOrDefault();
  const busy = useBusyButtons<'retry' | 'cancel'>();
  // `call` must let its errors through, since they are caught and reported here.
  const run = (
    task: BackgroundTask,
    action: 'retry' | 'cancel',
    failureText: string,
    call: () => Promise<void>,
  ) =>
    busy
      .run(task.task_id ?? '', action, call)
      .catch((error: Error) => toast('error', writeFailureText(error, error.message, failureText)));

  return {
    button: (task: BackgroundTask, action: 'retry' | 'cancel') => busy.button(task.task_id ?? '', action),

    retry: (task: BackgroundTask, failureText: string) =>
      run(task, 'retry', failureText, async () => {
        const uri = retryUri(task);
        // Without a URI to index, nothing is sent, no toast appears and `onTaskMutated` isn't
        // called.
        if (!uri) return;
        // Awaited first, so a failed request skips both the success toast and `onTaskMutated`.
        await reindex(client, uri);
        toast('success', text('已重新发起后台任务', 'Background task re-queued'));
        onTaskMutated();
      }),

    cancel: (task: BackgroundTask, failureText: string) =>
      run(task, 'cancel', failureText, async () => {
        // The toast speaks of a request because the task may still be `cancelling` after this
        // returns.
        await cancelTask(client, task.task_id ?? '');
        toast('success', text('已请求取消任务', 'Cancellation requested'));
        onTaskMutated();
      }),
  };
}
