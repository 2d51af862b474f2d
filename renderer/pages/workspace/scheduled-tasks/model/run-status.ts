import type { CompileRunRecord, CompileRuntimeTask } from '@workspace-ui/server/compile-records';

/** Whether a run is writing to a directory. It may be as long as the answer is unknown. */
export type TargetBusy = boolean | 'unknown';

const oneOf =
  (...statuses: string[]) =>
  (status: string | null | undefined): boolean =>
    statuses.includes(status ?? '');

const isActiveRunStatus = oneOf('pending', 'queued', 'running', 'committing', 'cancelling');
export const isTerminalRunStatus = oneOf('completed', 'failed', 'cancelled');
export const isCancellableRunStatus = oneOf('pending', 'queued', 'running');
export const isRetryableRunStatus = oneOf('failed', 'cancelled');

/** Statuses that only the run record tells apart: the task service reports them all as running. */
const isKnownOnlyToRun = oneOf('pending', 'queued', 'committing');

export const isActiveCompileRun = (run: Pick<CompileRunRecord, 'status'>): boolean =>
  isActiveRunStatus(run.status);

/** Combines a run's status with the task service's, which may be newer. A finished run stays finished. */
export function mergeRunStatus(
  run: Pick<CompileRunRecord, 'status'>,
  task: Pick<CompileRuntimeTask, 'status'> | null | undefined,
): string {
  if (!task || isTerminalRunStatus(run.status)) return run.status;
  if (task.status === 'cancelling' || isTerminalRunStatus(task.status)) return task.status;
  return isKnownOnlyToRun(run.status) ? run.status : task.status;
}
