import { useTranslationRevision } from '@ui-base/language/locale-context';
import type { ConsoleCommandRecord } from '@workspace-ui/components/command-console/command-record';
import { attachSpansToData, spansForData } from '@workspace-ui/monitoring/data-spans';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { useMemo } from 'react';
import type { CommandOptions } from '../catalogue/command-options';
import { addTaskResultLinks, localizeRecord, rollUpRecordTasks } from './display-record';
import type { StoredRecord } from './stored-record';

/** Returns the records as the view shows them. Unchanged ones keep their identity, so they don't render again. */
export function useDisplayRecords(
  stored: readonly StoredRecord[],
  tasks: readonly TaskSnapshot[],
  options?: CommandOptions,
): readonly ConsoleCommandRecord[] {
  const revision = useTranslationRevision();
  const frame = useMonitoringFrame();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cached texts depend on both
  const cache = useMemo(() => new WeakMap<StoredRecord, ConsoleCommandRecord>(), [revision, options]);

  return useMemo(() => {
    const records = stored.map((record) => {
      const current = rollUpRecordTasks(record, tasks);
      const shown = cache.get(current) ?? addTaskResultLinks(localizeRecord(current, options));
      cache.set(current, shown);
      return shown;
    });
    const contents = stored.map(({ content }) => content);
    if (frame) attachSpansToData(frame, records, spansForData(frame, contents));
    return records;
  }, [stored, tasks, options, cache, frame]);
}
