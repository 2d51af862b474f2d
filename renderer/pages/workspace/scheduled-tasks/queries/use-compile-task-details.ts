import { useQuery } from '@tanstack/react-query';
import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import type {
  CompilationSource,
  CompileConfigPage,
  CompileOutputsPage,
  CompileRunPage,
} from '../model/compile-data-source';
import { CompileRequestError } from '../model/compile-errors';
import { TEAM_COMPILE_NAME } from '../model/compile-task-type';
import { isActiveCompileRun } from '../model/run-status';
import { isRecentRun } from '../model/run-view';
import type { TaskManagementScope, WorkspaceEdition } from '../model/task-management-scope';
import { isNonTeamCompileListed } from './is-non-team-compile-listed';
import { COMPILE_REFRESH_MS, CompileQueryKeys } from './query-keys';
import { type CursorPages, type CursorPagination, useCursorPages } from './use-cursor-pages';

export interface CompileTaskDetails {
  config?: CompileConfigRecord;
  /** The failure of the configuration's last read. `config` may still hold an earlier result. */
  configError?: Error;
  history: CursorPages<CompileConfigPage>;
  historyPagination: CursorPagination;
  /** The run that is open. */
  execution: CursorPages<CompileRunPage>;
  outputs: CursorPages<CompileOutputsPage>;
  outputPagination: CursorPagination;
  retryHistory(): void;
  /** Reloads everything that an action must know before it may start. */
  retryVerification(): void;
}

/** Reads one compile task: its configuration, its runs and, for `taskId`, one run with its outputs. */
export function useCompileTaskDetails(
  pageScope: TaskManagementScope,
  source: CompilationSource,
  name: string,
  taskId = '',
  workspaceEdition: WorkspaceEdition = 'enterprise',
): CompileTaskDetails {
  const scope = { ...pageScope, workspaceEdition };
  const owner = scope.taskOwnerUserId;
  const isPersonal = workspaceEdition === 'personal';
  // Where a failed read may mean that the user lost access, an earlier result must not stay on screen.
  const isStrict = isPersonal || Boolean(owner);
  const mayRead = Boolean(name) && !(isPersonal && name.trim() === TEAM_COMPILE_NAME);
  const { readConfiguration, readRuns, readRunOutputs } = source;
  // Without separate reads, the configuration comes with each page of runs.
  const split = readConfiguration && readRuns && { readConfiguration, readRuns };

  async function refuseTeamTask(signal: AbortSignal) {
    if (!isPersonal || (await isNonTeamCompileListed(source, name, signal))) return;
    throw new CompileRequestError('Team Compile tasks are unavailable in personal workspaces');
  }

  const configuration = useQuery({
    queryKey: CompileQueryKeys.configDetail(scope, name),
    enabled: mayRead && Boolean(split),
    async queryFn({ signal }): Promise<CompileConfigPage> {
      await refuseTeamTask(signal);
      return { config: await split!.readConfiguration(name, signal, owner), runs: [], nextCursor: '' };
    },
    staleTime: COMPILE_REFRESH_MS,
    refetchOnWindowFocus: false,
    retry: false,
  });
  const ownConfig = isStrict && configuration.isError ? undefined : configuration.data?.config;

  const history = useCursorPages<CompileConfigPage>({
    queryKey: CompileQueryKeys.configRuns(scope, name),
    enabled: mayRead && (!split || Boolean(ownConfig)),
    async read(cursor, signal) {
      if (split && ownConfig)
        return endAtOldRun({ config: ownConfig, ...(await split.readRuns(name, cursor, signal, owner)) });
      if (!cursor) await refuseTeamTask(signal);
      return endAtOldRun(await source.readConfig(name, cursor, signal, owner));
    },
    isActive: (pages) => pages.some((page) => page.runs.some(isActiveCompileRun)),
  });
  const config = split ? ownConfig : history.pages[0]?.config;
  const historyError = isStrict ? history.query.error : null;

  const readsRun = mayRead && Boolean(taskId) && (!isStrict || Boolean(config));
  const execution = useCursorPages({
    queryKey: CompileQueryKeys.runDetail(scope, name, taskId),
    enabled: readsRun,
    read: (cursor, signal) => source.readRun(name, taskId, cursor, signal, owner),
    isActive: (pages) => pages.some((page) => isActiveCompileRun(page.run)),
  });

  const ownOutputs = useCursorPages({
    queryKey: CompileQueryKeys.runOutputs(scope, name, taskId),
    enabled: readsRun && Boolean(readRunOutputs) && execution.pages[0]?.run.status === 'completed',
    read: (cursor, signal) => readRunOutputs!(name, taskId, cursor, signal, owner),
  });
  const outputs = readRunOutputs ? ownOutputs : execution;

  return {
    config,
    configError: (split ? configuration.error : historyError) ?? undefined,
    history,
    historyPagination: history.pagination,
    execution,
    outputs,
    outputPagination: outputs.pagination,
    retryHistory: history.retry,
    retryVerification() {
      history.retry();
      execution.retry();
      if (configuration.isError) void configuration.refetch({ cancelRefetch: false });
    },
  };
}

/** The runs come latest first, and the history shows only the recent ones. */
function endAtOldRun(page: CompileConfigPage): CompileConfigPage {
  const last = page.runs.at(-1);
  return last && !isRecentRun(last) ? { ...page, nextCursor: '' } : page;
}
