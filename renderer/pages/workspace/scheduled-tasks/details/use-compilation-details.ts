import type { CompileRunRecord } from '@workspace-ui/server/compile-records';
import { useMemo, useState } from 'react';
import { toRunDetails } from '../actions/run-details';
import { useCompileTaskActions } from '../actions/use-compile-task-actions';
import { useCompilationSource } from '../frame/compilation-source-context';
import { useTranslate } from '../frame/text-contexts';
import { mergeRunStatus } from '../model/run-status';
import { isRecentRun, toHistoryRow } from '../model/run-view';
import type { TaskManagementScope } from '../model/task-management-scope';
import { useCompileTaskDetails } from '../queries/use-compile-task-details';
import { toTaskSummary } from './task-summary';
import { type ListedConflicts, useConflictCount } from './use-conflict-count';
import { useTargetBusy } from './use-target-busy';
import { viewStateOf } from './view-state-of';

interface CompilationDetailsOptions {
  /** The page's scope, with its edition. */
  scope: TaskManagementScope;
  name: string;
  taskId?: string;
  requestedOwnerUserId?: string;
  listedOwnerUserId?: string;
  listedExecutorUserId?: string;
  listedConflicts?: ListedConflicts;
  /** Holds on to the last configuration if a refresh fails, so that an open editor stays in place. */
  isConfiguring: boolean;
}

/** Joins the reads and the actions of one compile task into the states that its drawer and dialog show. */
export function useCompilationDetails(options: CompilationDetailsOptions) {
  const { scope, name, taskId, requestedOwnerUserId } = options;
  const { t } = useTranslate();
  const { source } = useCompilationSource();
  const requestedOwner = requestedOwnerUserId === scope.userId ? undefined : requestedOwnerUserId;
  const ownerScope = { ...scope, taskOwnerUserId: requestedOwner };
  const reads = useCompileTaskDetails(ownerScope, source, name, taskId, scope.workspaceEdition);

  const [lastConfig, setLastConfig] = useState(reads.config);
  if (reads.config && reads.config !== lastConfig) setLastConfig(reads.config);
  const config = reads.config ?? (options.isConfiguring ? lastConfig : undefined);
  const toUri = config?.toUri ?? '';
  const owner =
    requestedOwner || config?.ownerUserId?.trim() || options.listedOwnerUserId?.trim() || undefined;
  const detailError = reads.configError ?? (config ? undefined : reads.history.query.error);

  const runs = distinct(
    reads.history.pages.flatMap((page) => page.runs),
    (run) => run.taskId,
  );
  const outputPages = reads.outputs.pages;
  const outputs = useMemo(
    () =>
      distinct(
        outputPages.flatMap((page) => page.outputs),
        ({ uri, snapshotId }) => JSON.stringify([uri, snapshotId]),
      ),
    [outputPages],
  );

  const conflictFileCount = useConflictCount(scope, toUri, options.listedConflicts);
  const otherOwner = taskId && owner !== scope.userId ? owner : undefined;
  const target = useTargetBusy({ scope, toUri, otherOwner, runs });
  const actions = useCompileTaskActions({
    scope: ownerScope,
    compileName: name,
    config,
    ownerUserId: owner,
    runs,
    targetRunning: target.isBusyForUser,
    recheckTargetRunning: target.recheck,
    enabled: reads.config !== undefined,
    canMutate: Boolean(source.run && source.cancel),
  });

  const rows = runs.filter(isRecentRun).map((run) => {
    const { status, retry, terminate } = actions.forRun(run);
    const executorUserId = config?.executorUserId ?? options.listedExecutorUserId;
    return { ...toHistoryRow({ ...run, status }), initiatorUserId: owner, executorUserId, retry, terminate };
  });

  const detailsOf = (run: CompileRunRecord) => {
    const status = mergeRunStatus(run, actions.runtimeTasks.get(run.taskId));
    return { ...toRunDetails({ ...run, status }, toUri), outputs };
  };
  // Another user's run is shown only once the configuration has proved readable.
  const openRun = requestedOwner && !config ? undefined : reads.execution.pages[0]?.run;

  return {
    reads,
    ownerScope,
    config,
    target,
    updateNow: actions.updateNow,
    summary: viewStateOf(config && toTaskSummary(config, owner, conflictFileCount), detailError, t),
    history: viewStateOf(reads.history.query.data && rows, reads.history.query.error, t),
    execution: viewStateOf(openRun && detailsOf(openRun), detailError ?? reads.execution.query.error, t),
    outputs: viewStateOf(reads.outputs.query.data && outputs, reads.outputs.query.error, t),
  };
}

/** Pages overlap when records are added meanwhile. A later copy replaces the earlier one in its place. */
const distinct = <Item>(items: Item[], keyOf: (item: Item) => string) => [
  ...new Map(items.map((item) => [keyOf(item), item])).values(),
];
