/*
 * Lays out the import and compile tabs over one scope, and holds what the toolbar and the panels
 * share: the current tab and a keyword for each list. Both list queries are set up here, but only
 * the shown tab's is enabled, and their results go down to the panels. Props that the signature
 * doesn't name travel on as the compile tab's options, and one of them, `onOpenResource`, serves
 * the import table too.
 */
import './scheduled-task-management.css';
import { BackIcon } from '@renderer/components/icons/line-icons';
import { NotUpdatedLine } from '@workspace-ui/components/error-content/not-updated-line';
import { TabStrip } from '@workspace-ui/components/tab-strip/tab-strip';
import { Button } from 'antd';
import { useId, useState } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { ImportTaskTableHost } from '../import-tasks/import-task-table';
import type { CompileDataSource } from '../model/compile-data-source';
import type { ImportTaskRecord } from '../model/import-task-record';
import type { TaskManagementScope, WorkspaceEdition } from '../model/task-management-scope';
import { useCompilationList } from '../queries/use-compilation-list';
import { useImportTasks } from '../queries/use-import-tasks';
import { CompileTaskSearchField } from '../widgets/compile-task-search-field';
import { CompileTab, type CompileTabOptions } from './compile-tab';
import { type ImportSource, ImportToolbar } from './import-toolbar';

type TaskTab = 'import' | 'compile';

export interface ScheduledTaskManagementProps extends CompileTabOptions {
  scope: TaskManagementScope;
  workspaceEdition?: WorkspaceEdition;
  /**
   * Its optional members decide what the page offers. Without `listCompilations` the compile tab
   * has no list, without `compilation` it has no details, and without `updateImport` the import
   * table gets no update handler.
   */
  dataSource: CompileDataSource;
  /** False turns off both list queries. */
  enabled?: boolean;
  /**
   * If set, the host decides which tab is shown, and must answer `onTabChange` with a new value
   * for a click to take effect.
   */
  activeTab?: TaskTab;
  /** Starts the import list filtered to the tasks whose scheduled sync is on. */
  scheduledOnly?: boolean;
  importSources?: readonly ImportSource[];
  /**
   * Called on a change of tab whether or not the host sets `activeTab`.
   */
  onTabChange?(tab: TaskTab): void;
  /** Without this handler the page has no back button. */
  onClose?(): void;
}

/**
 * One shared array keeps the `rows` prop identical between renders until data arrives. A literal
 * `[]` in its place would be a new value each time.
 */
const NO_TASKS: ImportTaskRecord[] = [];

/** The page with the server's import tasks and compile tasks, in two tabs. */
export function ScheduledTaskManagement({
  scope: hostScope,
  workspaceEdition = 'enterprise',
  dataSource,
  enabled = true,
  activeTab,
  scheduledOnly,
  importSources = [],
  onTabChange,
  onClose,
  ...compileOptions
}: ScheduledTaskManagementProps) {
  const { t } = useTranslate();
  // The base of the panel ids, so that two such pages in one document don't clash.
  const id = useId();
  // The `workspaceEdition` prop, 'enterprise' by default, replaces any edition inside the host's
  // scope. The object is new on every render, so the key of the import table uses its JSON text
  // instead.
  const scope = { ...hostScope, workspaceEdition };
  const [ownTab, setOwnTab] = useState<TaskTab>('import');
  const tab = activeTab ?? ownTab;
  // The toolbar mounts only the shown tab's search field, so the keywords must live here to
  // survive a change of tab.
  const [importKeyword, setImportKeyword] = useState('');
  const [compileKeyword, setCompileKeyword] = useState('');
  // Both hooks run on every render, as React requires, and the last argument does the switching.
  // With the compile tab shown it is false here and true in the next call.
  const imports = useImportTasks(scope, dataSource, enabled && tab === 'import');
  const compilations = useCompilationList(scope, dataSource, enabled && tab === 'compile');

  const changeTab = (next: TaskTab) => {
    // Recorded even while the host sets `activeTab`, so the tab clicked last is shown if the host
    // stops setting it.
    setOwnTab(next);
    onTabChange?.(next);
  };
  // Both panels stay mounted, so that their filters and scroll positions survive a change of tab.
  const panelOf = (key: TaskTab) => ({
    id: `${id}-${key}-panel`,
    className: 'kx-scheduled-tasks__panel',
    role: 'tabpanel',
    'aria-labelledby': `${id}-${key}`,
    hidden: key !== tab,
  });

  // The compile search field stays disabled until the list has data, whereas the import field can
  // be used at once.
  return (
    <div className="kx-scheduled-tasks">
      <header className="kx-scheduled-tasks__header">
        {onClose && (
          <Button autoFocus size="small" type="text" icon={<BackIcon size={14} />} onClick={() => onClose()}>
            {t('return', {}, '返回')}
          </Button>
        )}
        <h1>{t('scheduled_task_management', {}, '定时任务管理')}</h1>
      </header>
      <div className="kx-scheduled-tasks__toolbar">
        <TabStrip<TaskTab>
          id={id}
          label={t('scheduled_task_management', {}, '定时任务管理')}
          items={[
            {
              key: 'import',
              label: t('data_source_import', {}, '数据源导入'),
              panelId: panelOf('import').id,
            },
            { key: 'compile', label: t('context_compile', {}, '上下文编译'), panelId: panelOf('compile').id },
          ]}
          activeKey={tab}
          onChange={changeTab}
        />
        {tab === 'import' ? (
          <ImportToolbar keyword={importKeyword} sources={importSources} onKeywordChange={setImportKeyword} />
        ) : (
          <CompileTaskSearchField
            value={compileKeyword}
            disabled={!compilations.query.data}
            onChange={setCompileKeyword}
          />
        )}
      </div>
      <div {...panelOf('import')}>
        <NotUpdatedLine query={imports.query} />
        {/* The key closes an editor of the previous scope, whose task id means nothing in this one. */}
        <ImportTaskTableHost
          key={JSON.stringify(scope)}
          rows={imports.query.data ?? NO_TASKS}
          isLoading={imports.query.isPending}
          loadError={imports.query.isLoadingError}
          searchKeyword={importKeyword}
          scheduledOnly={scheduledOnly}
          resourceId={scope.resourceId}
          loadTaskList={() => imports.query.refetch()}
          onUpdate={dataSource.updateImport && imports.update}
          onClose={compileOptions.onOpenResource}
        />
      </div>
      <div {...panelOf('compile')}>
        <CompileTab
          scope={scope}
          list={dataSource.listCompilations && compilations}
          source={dataSource.compilation}
          searchKeyword={compileKeyword}
          isShown={tab === 'compile'}
          options={compileOptions}
        />
      </div>
    </div>
  );
}
