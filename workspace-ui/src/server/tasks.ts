import { textOrEmpty } from '@ui-base/records/plain-object';
import { ApiPathBuilders } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { CompileRuntimeTask } from './compile-records';
import { parseRuntimeTask } from './parse-compile-records';
import { get, post } from './requests';
import { requireRecord, requireText } from './response-fields';

export async function readRuntimeTask(
  client: KxClient,
  taskId: string,
  options?: RequestOptions,
): Promise<CompileRuntimeTask> {
  return parseRuntimeTask(await get(client, ApiPathBuilders.task(taskId), {}, options));
}

/** Asks the server to cancel a task. It may still complete. */
export async function cancelTask(
  client: KxClient,
  taskId: string,
  options?: RequestOptions,
): Promise<{ taskId: string; status: string }> {
  const answer = await post(client, ApiPathBuilders.taskCancel(taskId), {}, options);
  const { task_id, status } = requireRecord(answer, 'confirmation');
  return { taskId: requireText(task_id, 'confirmation'), status: textOrEmpty(status) };
}
