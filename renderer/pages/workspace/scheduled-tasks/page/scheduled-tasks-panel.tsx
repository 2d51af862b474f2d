/*
 * Connects the scheduled-task page to the active connection. The snapshot yields the scope, the
 * edition, the data source and the import entries, the language yields the texts, and all of them
 * go down as props. A raised refresh signal takes another way: it marks the cached import list as
 * stale, so that a mounted query for it reads again.
 */
import { CheckIcon, CopyIcon } from '@renderer/components/icons/line-icons';
import { pickText } from '@renderer/language/pick-text';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { useQueryClient } from '@tanstack/react-query';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { useEffect, useMemo } from 'react';
import type { ImportDialogAction } from '../../import/import-action';
import { createCompileDataSource } from '../data-source/create-compile-data-source';
import type { CompilationDetailsProps } from '../details/compilation-details';
import { CompileTasksProvider } from '../details/compile-tasks-provider';
import type { CopyStateIcon } from '../frame/copy-icon-context';
import { createScheduledTaskTranslate } from '../frame/create-scheduled-task-translate';
import { TaskManagementQueryKeys } from '../queries/query-keys';
import { taskScopeOf, workspaceEditionOf } from './connection-scope';
import { importEntriesOf } from './import-entries';
import { ScheduledTaskModule } from './scheduled-task-module';

export interface ScheduledTasksPanelProps {
  snapshot: WorkspaceSnapshot;
  language: InterfaceLanguage;
  /** Raise it to reload the import tasks. */
  refreshSignal?: number;
  /**
   * Receives the key of the import entry that the user selects.
   */
  onImportAction(action: ImportDialogAction): void;
  onOpenResource(uri: string): void;
  onClose(): void;
}

/**
 * Defined outside the panel so that its identity stays the same over renders. React remounts a
 * component whose type is created anew during each render.
 */
const SmallCopyIcon: CopyStateIcon = ({ copied }) =>
  copied ? <CheckIcon size={14} /> : <CopyIcon size={14} />;

// No request has a field for team standards, so the form couldn't save them.
const renderDetails = (details: CompilationDetailsProps) => (
  <CompileTasksProvider {...details} isTeamStandardsVisible={false} />
);

/** The scheduled-task page for the active connection. */
export function ScheduledTasksPanel({
  snapshot,
  language,
  refreshSignal = 0,
  onImportAction,
  onOpenResource,
  onClose,
}: ScheduledTasksPanelProps) {
  const queries = useQueryClient();
  // The effect below depends on this object. Without the memo, a new scope on each render would
  // run the effect each time once the signal is above 0.
  const scope = useMemo(() => taskScopeOf(snapshot), [snapshot]);
  const workspaceEdition = workspaceEditionOf(snapshot);
  const client = useClientOrDefault();
  const dataSource = useMemo(() => createCompileDataSource(client, snapshot), [client, snapshot]);
  const translate = useMemo(() => createScheduledTaskTranslate(language), [language]);
  const importSources = importEntriesOf(snapshot.mode).map(({ key, chinese, english, Icon }) => ({
    key,
    label: pickText(language, chinese, english),
    icon: <Icon size={14} />,
    onSelect: () => onImportAction(key),
  }));

  useEffect(() => {
    // The default 0 means that no reload was asked for, so mounting leaves the cache alone. Once
    // the signal is raised, a change of scope or edition also invalidates, because both are
    // dependencies of the effect.
    if (refreshSignal === 0) return;
    // Query filters compare the scope object by the fields given, so adding the edition limits the
    // reload to the import lists of this edition.
    void queries.invalidateQueries({
      queryKey: TaskManagementQueryKeys.imports({ ...scope, workspaceEdition }),
    });
  }, [refreshSignal, queries, scope, workspaceEdition]);

  return (
    <section className="kx-scheduled-tasks-host" data-section="desktop-scheduled-task-management">
      <ScheduledTaskModule
        scope={scope}
        workspaceEdition={workspaceEdition}
        dataSource={dataSource}
        locale={language}
        translate={translate}
        copyIcon={SmallCopyIcon}
        importSources={importSources}
        renderCompilationDetails={renderDetails}
        onOpenResource={onOpenResource}
        onClose={onClose}
      />
    </section>
  );
}
