/*
 * Wraps the optional operations of the current data source in one API whose methods take a task
 * scope. Configuration reads go out for the scope's task owner, while runtime reads, runs and
 * cancellations go out for its `userId`. An operation that the source lacks ends in a rejected
 * promise, and a failed update is wrapped in its own error class so that callers can tell that its
 * outcome is unknown.
 */
import { forEachConcurrently } from '@shared/for-each-concurrently';
import type { CompileConfigUpdateInput, CompileRuntimeTask } from '@workspace-ui/server/compile-records';
import { useMemo } from 'react';
import { useCompilationSource } from '../../frame/compilation-source-context';
import type { CompilationSource, CompileConfigPage } from '../../model/compile-data-source';
import { errorMessageOf } from '../../model/compile-errors';
import type { TaskManagementScope } from '../../model/task-management-scope';

export type CompileConfigApi = ReturnType<typeof createCompileConfigApi>;

export interface ConfigPage {
  limit?: number;
  cursor?: string;
}

interface ReadOptions {
  signal: AbortSignal;
}

interface RuntimeTaskEntry {
  taskId: string;
  task?: CompileRuntimeTask;
  error?: string;
}

const MAX_PARALLEL_READS = 4;

/** A save that failed. The server may have stored it all the same. */
export class CompileConfigurationSaveError extends Error {
  override readonly name = 'CompileConfigurationSaveError';
  readonly code = 'save_unconfirmed';

  constructor(cause: unknown) {
    super('save_unconfirmed', { cause });
  }
}

/** The requests for one compile task, made for the right user of a scope. */
export function useCompileConfigApi(): CompileConfigApi {
  const { source } = useCompilationSource();
  // The API object keeps its identity until the source changes.
  return useMemo(() => createCompileConfigApi(source), [source]);
}

function createCompileConfigApi(source: CompilationSource) {
  // This is a local function because the batch read below calls it too.
  const getCompileRuntimeTask = async (scope: TaskManagementScope, taskId: string, { signal }: ReadOptions) =>
    offered(source.readRuntime)(taskId, signal, scope.userId);

  return {
    canReadRuntime: source.readRuntime !== undefined,

    async getCompileConfigDetail(
      { taskOwnerUserId: owner }: TaskManagementScope,
      compileName: string,
      page: ConfigPage = {},
      { signal }: Partial<ReadOptions> = {},
    ): Promise<CompileConfigPage> {
      // `readConfiguration` returns the configuration alone, so the page is filled up with no runs
      // and an empty cursor. The paged `readConfig` is used only when the source lacks it.
      if (!source.readConfiguration) return source.readConfig(compileName, page.cursor, signal, owner);
      return { config: await source.readConfiguration(compileName, signal, owner), runs: [], nextCursor: '' };
    },

    async updateCompileConfig(
      _scope: TaskManagementScope,
      input: CompileConfigUpdateInput,
      ownerUserId?: string,
    ) {
      try {
        // The `await` is needed: a promise returned without it would reject outside this `try`,
        // and the error would not be wrapped. A source without `update` also ends up in the
        // `catch`.
        return await offered(source.update)(input, ownerUserId);
      } catch (error) {
        throw new CompileConfigurationSaveError(error);
      }
    },

    // Being `async` turns the error that `offered` throws into a rejection, so callers have one
    // way to handle failure.
    runCompileTask: async (scope: TaskManagementScope, compileName: string, idempotencyKey: string) =>
      offered(source.run)(compileName, idempotencyKey, scope.userId),

    cancelCompileTask: async (scope: TaskManagementScope, taskId: string) =>
      offered(source.cancel)(taskId, scope.userId),

    getCompileRuntimeTask,

    /** Returns the entries in the order in which their reads ended. One failed read doesn't fail the rest. */
    async batchGetCompileTasks(
      scope: TaskManagementScope,
      taskIds: readonly string[],
      { signal }: ReadOptions,
    ) {
      const entries: RuntimeTaskEntry[] = [];
      await forEachConcurrently(taskIds, MAX_PARALLEL_READS, async (taskId) => {
        // This check stands outside the `try`, so an abort rejects the batch instead of becoming
        // an entry.
        signal.throwIfAborted();
        try {
          entries.push({ taskId, task: await getCompileRuntimeTask(scope, taskId, { signal }) });
        } catch (error) {
          // After an abort a failed read says nothing about the task, so it is rethrown rather
          // than recorded as that task's error.
          if (signal.aborted) throw error;
          entries.push({ taskId, error: errorMessageOf(error) ?? 'Task read failed' });
        }
      });
      return entries;
    },
  };
}

/**
 * The operation is returned detached from its source, so it runs without the source as `this` and
 * must not depend on it.
 */
function offered<Operation>(operation: Operation | undefined): Operation {
  if (!operation) throw new Error('The data source does not offer this operation');
  return operation;
}
