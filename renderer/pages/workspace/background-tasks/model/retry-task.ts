/*
 * Repeats a task according to its type and resource: a session is committed again, a web address
 * is added again, and any other resource is reindexed.
 */
import type { KxClient } from '@workspace-ui/client/kx-client';
import { reindex } from '@workspace-ui/server/content';
import { addResource } from '@workspace-ui/server/imports';
import { commitSession } from '@workspace-ui/server/sessions';
import type { BackgroundTask } from '@workspace-ui/server/tasks';

export interface RetryOutcome {
  /** Present when the server created no new task. */
  skippedReason?: string;
}

/** Starts the task's work again; the server has no retry of its own. */
export async function retryTask(
  client: KxClient,
  { task_id, task_type, resource_id }: BackgroundTask,
): Promise<RetryOutcome> {
  const resource = resource_id?.trim();
  // A blank id trims to an empty string and stops here, before any request.
  if (!resource) throw new Error('Task has no associated resource ID to retry');
  if (task_type === 'session_commit') {
    const { status, reason } = await commitSession(client, resource);
    const isSkipped = status === 'skipped' || reason === 'no_messages';
    // The fallback keeps `skippedReason` present when the server gives a status of `skipped` but
    // no reason.
    return isSkipped ? { skippedReason: reason ?? 'skipped' } : {};
  }
  if (/^https?:\/\//.test(resource)) {
    const reason = `Re-queued task: ${task_id ?? 'unknown'}`;
    await addResource(client, { path: resource, reason, wait: false });
  } else {
    await reindex(client, resource);
  }
  return {};
}
