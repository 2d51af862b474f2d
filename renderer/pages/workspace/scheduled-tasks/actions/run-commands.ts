import type {
  CompileConfigRecord,
  CompileRunRecord,
  CompileRuntimeTask,
} from '@workspace-ui/server/compile-records';
import type { CompileConfigApi } from '../configuration/access/use-compile-config-api';
import { CompileResponseError } from '../model/compile-errors';
import { isCancellableRunStatus, isRetryableRunStatus } from '../model/run-status';
import { manualRunId } from '../model/run-view';
import type { TaskManagementScope } from '../model/task-management-scope';
import type { ActionTexts } from './action-texts';

/** A task's state at the moment an action is sent. */
export interface CommandContext {
  api: CompileConfigApi;
  texts: ActionTexts;
  /** The scope of the task's owner. */
  runtimeScope: TaskManagementScope;
  compileName: string;
  config: CompileConfigRecord | undefined;
  /** Changes with the scope, the task, and any field of its configuration. */
  version: string;
  runs: readonly CompileRunRecord[];
  runtimeTasks: ReadonlyMap<string, CompileRuntimeTask>;
  hasActiveTask: boolean;
}

/** Holds a run's `Idempotency-Key` until the server answers, so that repeating a lost request starts no second run. */
export class RunAttempt {
  #current: { version: string; key: string } | undefined;

  keyFor(version: string): string {
    if (this.#current?.version !== version) this.#current = { version, key: manualRunId() };
    return this.#current.key;
  }

  settle(key: string): void {
    if (this.#current?.key === key) this.#current = undefined;
  }
}

/** Starts a run with the saved configuration, and resolves to its first record. */
export async function submitRun(
  context: CommandContext,
  attempt: RunAttempt,
  retriedTaskId?: string,
): Promise<CompileRuntimeTask> {
  const { api, texts, config, runtimeScope, compileName } = context;
  const canRetry = !retriedTaskId || isRetryableRunStatus(listedStatus(context, retriedTaskId));
  if (context.hasActiveTask || !canRetry) throw new Error(texts.changed);
  if (!config?.sources.length || config.sources.some((uri) => !uri.trim())) {
    throw new Error(texts.configMissing);
  }

  const key = attempt.keyFor(context.version);
  const { submitStatus, taskId, status } = await api.runCompileTask(runtimeScope, compileName, key);
  const isAccepted = submitStatus === 'accepted' && Boolean(taskId);
  if (isAccepted || submitStatus === 'failed') attempt.settle(key);
  if (!isAccepted) throw new Error(texts.submitFailed);
  return runtimeRecord(taskId, status || 'pending');
}

/** Asks the server to stop a run, and resolves to its updated record. */
export async function submitCancel(context: CommandContext, taskId: string): Promise<CompileRuntimeTask> {
  const known = context.runtimeTasks.get(taskId);
  if (!isCancellableRunStatus(listedStatus(context, taskId)) || known?.status === 'cancelling') {
    throw new Error(context.texts.changed);
  }
  const reply = await context.api.cancelCompileTask(context.runtimeScope, taskId);
  if (reply.taskId !== taskId) {
    throw new CompileResponseError('Cancelled Compile task does not match the requested task');
  }
  return runtimeRecord(taskId, reply.status || 'cancelling', known);
}

const listedStatus = ({ runs }: CommandContext, taskId: string) =>
  runs.find((run) => run.taskId === taskId)?.status;

function runtimeRecord(taskId: string, status: string, known?: CompileRuntimeTask): CompileRuntimeTask {
  return {
    stage: null,
    error: null,
    result: null,
    meta: null,
    ...known,
    taskId,
    taskType: 'compile',
    status,
  };
}
