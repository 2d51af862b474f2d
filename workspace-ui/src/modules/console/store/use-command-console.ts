import { useTranslationRevision } from '@ui-base/language/locale-context';
import { useObservable } from '@ui-base/state/use-observable';
import { useLeavingWork } from '@workspace-ui/context/leaving-context';
import { useRequestSignal } from '@workspace-ui/context/provider-context';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { WriteOutcomesContext } from '@workspace-ui/context/write-outcomes-context';
import { useTaskTracking } from '@workspace-ui/tasks/use-task-tracking';
import { useContext, useEffect, useMemo } from 'react';
import { buildCommandList, commandGroupList } from '../catalogue/command-list';
import { CommandError } from '../grammar/command-error';
import type { ConsoleProps } from '../options/console-props';
import { CommandStore } from './command-store';
import { useCommandTelemetry } from './use-command-telemetry';
import { useDisplayRecords } from './use-display-records';
import { useKeptText } from './use-kept-text';

type Options = Pick<
  ConsoleProps,
  'scopeKey' | 'commandHistoryKey' | 'requestOptions' | 'taskService' | 'commandOptions'
>;

/** The state and actions of the command mode. Another scope starts with a new store. */
export function useCommandConsole(
  { scopeKey, commandHistoryKey: historyKey, requestOptions = {}, taskService, commandOptions }: Options,
  enabled: boolean,
) {
  const { baseURL, apiKey, accountId, userId, resourceId } = requestOptions;
  const providerSignal = useRequestSignal();
  const signal = requestOptions.signal ?? providerSignal;
  const client = useClientOrDefault();
  const { tasks, source, track } = useTaskTracking({
    requestOptions,
    scopeKey,
    taskService,
    origin: 'command',
  });
  const telemetry = useCommandTelemetry(tasks, source.key);

  const tellOutcome = useContext(WriteOutcomesContext);

  // `track` changes with the scope key.
  const store = useMemo(() => {
    const requestOptions = { baseURL, apiKey, accountId, userId, resourceId, signal };
    return new CommandStore({ client, requestOptions, track, telemetry, tellOutcome, historyKey });
  }, [
    client,
    baseURL,
    apiKey,
    accountId,
    userId,
    resourceId,
    signal,
    track,
    telemetry,
    tellOutcome,
    historyKey,
  ]);
  useEffect(() => (enabled ? store.start() : undefined), [store, enabled]);

  useLeavingWork(store.leave);

  const { records, history, command, isExecuting, error } = useObservable(store);
  useKeptText('command', command, store.setCommand);
  const revision = useTranslationRevision();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list holds texts of the current language
  const catalogue = useMemo(
    () => ({ commands: buildCommandList(commandOptions), commandGroups: commandGroupList(commandOptions) }),
    [commandOptions, revision],
  );

  return {
    ...catalogue,
    records: useDisplayRecords(records, tasks, commandOptions),
    history,
    command,
    isExecuting,
    error: error instanceof CommandError ? new CommandError(error.code, error.value, error.usage) : error,
    setCommand: store.setCommand,
    cancel: store.cancel,
    execute: (line: string) => store.execute(line, commandOptions),
    retry: () => store.retry(commandOptions),
    clear: () => store.clear(commandOptions?.preserveHistoryOnNewSession),
  };
}
