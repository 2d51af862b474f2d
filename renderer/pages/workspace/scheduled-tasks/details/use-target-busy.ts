import type { CompileRunRecord } from '@workspace-ui/server/compile-records';
import { useCompileTargetRunning } from '../actions/use-compile-target-running';
import { isActiveCompileRun } from '../model/run-status';
import type { TaskManagementScope } from '../model/task-management-scope';

interface TargetBusyOptions {
  scope: TaskManagementScope;
  toUri: string;
  /** Set while a run of another user is open. That user's tasks are then checked too. */
  otherOwner: string | undefined;
  runs: readonly CompileRunRecord[];
}

/** Whether a run may be writing to the target. Only the server's explicit "no" counts as idle. */
export function useTargetBusy({ scope, toUri, otherOwner, runs }: TargetBusyOptions) {
  const own = useCompileTargetRunning(scope, toUri);
  const others = useCompileTargetRunning(scope, otherOwner ? toUri : '', otherOwner);
  const isBusyForUser = own.data !== false;
  // An idle target isn't polled, so the history may be the first to show a new run.
  const isKnownBusy = isBusyForUser || runs.some(isActiveCompileRun);
  const doubt = own.isError ? 'unknown' : own.data === undefined ? 'checking' : undefined;
  if (!otherOwner || !toUri) return { isBusyForUser, doubt, isBusy: isKnownBusy } as const;

  return {
    isBusyForUser,
    /** Why it isn't known whether a run is writing to the target. */
    doubt,
    isBusy: isKnownBusy || others.data !== false,
    async recheck() {
      const answers = await Promise.all(
        [own, others].map(({ refetch }) => refetch({ cancelRefetch: false, throwOnError: true })),
      );
      return answers.some(({ data }) => data !== false);
    },
  } as const;
}
