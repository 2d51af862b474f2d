import type { QueryClient } from '@tanstack/react-query';
import type { CompileRuntimeTask } from '@workspace-ui/server/compile-records';
import type { CompileConfigApi } from '../configuration/access/use-compile-config-api';
import { isTerminalRunStatus } from '../model/run-status';
import type { TaskManagementScope } from '../model/task-management-scope';
import { backOffInterval } from '../queries/poll-interval';
import { COMPILE_REFRESH_MS, CompileQueryKeys } from '../queries/query-keys';
import { writeRuntimeTask } from '../queries/runtime-task-cache';

export interface WatchedTask {
  taskId: string;
  /** The user who owns the task. */
  userId: string;
}

/** A task that a poll couldn't read. It counts as failed until its cache entry is updated again. */
interface FailedRead extends WatchedTask {
  updateCount: number;
}

const BATCH_SIZE = 100;

/** Reads the server's records of one scope's active runs into the query cache. */
export class RuntimePoll {
  readonly #queries: QueryClient;
  readonly #scope: TaskManagementScope;
  #failuresInARow = 0;
  #isForced = false;

  constructor(queries: QueryClient, scope: TaskManagementScope) {
    this.#queries = queries;
    this.#scope = scope;
  }

  /** Makes the next poll read fresh records too. */
  force(): void {
    this.#isForced = true;
  }

  /** Returns the time until the next poll, or false if no task is left to read. */
  nextDelay(tasks: readonly WatchedTask[]): number | false {
    if (!tasks.some((task) => this.#needsRead(task, true))) return false;
    return backOffInterval(this.#failuresInARow);
  }

  updateCountOf(task: WatchedTask): number {
    return this.#entryOf(task)?.state.dataUpdateCount ?? 0;
  }

  /** Reads the tasks that are due, and resolves to those that failed. Rejects only when aborted. */
  async run(
    api: CompileConfigApi,
    tasks: readonly WatchedTask[],
    signal: AbortSignal,
  ): Promise<FailedRead[]> {
    const distinct = new Map(tasks.map((task) => [JSON.stringify([task.taskId, task.userId]), task]));
    const due = [...distinct.values()]
      .filter((task) => this.#needsRead(task, this.#isForced))
      .map((task) => ({ ...task, updateCount: this.updateCountOf(task) }));
    this.#isForced = false;

    const failed: FailedRead[] = [];
    for (const userId of new Set(due.map((task) => task.userId))) {
      const ofUser = due.filter((task) => task.userId === userId);
      for (let start = 0; start < ofUser.length; start += BATCH_SIZE) {
        failed.push(...(await this.#readBatch(api, userId, ofUser.slice(start, start + BATCH_SIZE), signal)));
      }
    }
    this.#failuresInARow = failed.length > 0 ? this.#failuresInARow + 1 : 0;
    return failed;
  }

  async #readBatch(api: CompileConfigApi, userId: string, batch: FailedRead[], signal: AbortSignal) {
    const scope = { ...this.#scope, userId };
    const requestedAt = Date.now();
    const ids = batch.map(({ taskId }) => taskId);
    const results = await api.batchGetCompileTasks(scope, ids, { signal }).catch(() => []);
    if (signal.aborted) throw new DOMException('Compile status read aborted', 'AbortError');

    const read = new Set<string>();
    for (const { taskId, task, error } of results) {
      if (error || task?.taskId !== taskId || task.taskType !== 'compile') continue;
      writeRuntimeTask(this.#queries, scope, task, requestedAt);
      read.add(taskId);
    }
    return batch.filter(({ taskId }) => !read.has(taskId));
  }

  #needsRead(task: WatchedTask, isForced: boolean): boolean {
    const entry = this.#entryOf(task);
    if (!entry) return true;
    const { data, dataUpdatedAt, error, fetchStatus } = entry.state;
    const isReadElsewhere = fetchStatus === 'fetching' || (entry.isActive() && !error);
    if (isTerminalRunStatus(data?.status) || isReadElsewhere) return false;
    return isForced || !data || error !== null || Date.now() - dataUpdatedAt >= COMPILE_REFRESH_MS;
  }

  #entryOf({ taskId, userId }: WatchedTask) {
    const queryKey = CompileQueryKeys.task({ ...this.#scope, userId }, taskId);
    return this.#queries.getQueryCache().find<CompileRuntimeTask>({ queryKey });
  }
}
