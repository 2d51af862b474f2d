/*
 * Reads a task through the client and turns the server's fields into a task record, then hands the
 * service over for monitoring.
 */
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import { readTask } from '@workspace-ui/server/tasks';
import type { TaskService } from './task-model';
import { bindServiceMonitoring } from './task-monitoring';

/** Creates the service that queries the server for task status. */
export function createTaskService(client: KxClient, options: RequestOptions = {}): TaskService {
  const service: TaskService = {
    async getTask(id, signal) {
      const task = await readTask(client, id, {}, withSignal(options, signal));
      // A missing id or status becomes an empty string; `kind` is set for compile tasks only.
      const { task_id = '', task_type, status = '', stage, result, error } = task;
      return {
        id: task_id,
        ...(task_type === 'compile' && { kind: task_type }),
        status,
        stage,
        result,
        error,
      };
    },
  };
  // The callback rebuilds the service over another client with the same options.
  return bindServiceMonitoring(service, client, (watched) => createTaskService(watched, options));
}
