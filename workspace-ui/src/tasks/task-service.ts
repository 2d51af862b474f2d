import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPathBuilders } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { InvalidTaskResponseError, type TaskRecord, type TaskService } from './task-model';
import { bindServiceMonitoring } from './task-monitoring';

/** Creates the service that queries the server for task status. */
export function createTaskService(client: KxClient, options: RequestOptions = {}): TaskService {
  const service: TaskService = {
    async getTask(id, signal) {
      const answer = await client.request({
        method: 'GET',
        path: ApiPathBuilders.task(id),
        options: { ...options, signal: options.signal ? AbortSignal.any([options.signal, signal]) : signal },
      });
      return readTask(answer);
    },
  };
  return bindServiceMonitoring(service, client, (watched) => createTaskService(watched, options));
}

function readTask(answer: unknown): TaskRecord {
  const task = recordOrEmpty(answer);
  if (task.task_id === undefined) throw new InvalidTaskResponseError();
  return {
    id: textOrNothing(task.task_id) ?? '',
    ...(task.task_type === 'compile' && { kind: 'compile' }),
    status: textOrNothing(task.status) ?? '',
    stage: textOrNothing(task.stage),
    result: task.result,
    error: textOrNothing(task.error),
  };
}
