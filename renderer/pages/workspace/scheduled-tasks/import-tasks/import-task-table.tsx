/*
 * Shows the import tasks as a table with a search, a sync filter and an editor for the sync
 * setting. Records are sorted, turned into rows and then filtered, while the keyword passes
 * through useActiveKeyword first. The state and saving of the editor live in useSyncEditor, and
 * the modal only receives its draft and callbacks. When no row is shown, NoRows tells apart
 * failure, loading, an empty list and a filter without matches.
 */
import './import-task-table.css';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { Table, type TableColumnsType } from 'antd';
import { useMemo, useState } from 'react';
import { TranslateContext, useTranslate } from '../frame/text-contexts';
import type { ImportTaskRecord } from '../model/import-task-record';
import type { Translate } from '../model/translate';
import { FilterableTitle } from '../widgets/filterable-title';
import { RetryButton } from '../widgets/retry-button';
import { UriLink } from '../widgets/uri-link';
import { LastRunCell, ResourceCell, SourceCell, SyncCell } from './import-task-cells';
import { ImportTaskEmptyState } from './import-task-empty-state';
import {
  filterImportTasks,
  type ImportTaskRow,
  NO_VALUE,
  newestFirst,
  type SourceLabelOverrides,
  SYNC_STATUSES,
  type SyncStatus,
  toImportTaskRow,
} from './import-task-row';
import { ScheduledSyncModal } from './scheduled-sync-modal';
import { useActiveKeyword } from './use-active-keyword';
import { type UpdateImportTask, useSyncEditor } from './use-sync-editor';

export interface ImportTaskTableProps {
  rows: readonly ImportTaskRecord[];
  isLoading: boolean;
  /** The load failed and there are no earlier rows to show. */
  loadError: boolean;
  searchKeyword: string;
  /** Starts with the filter set to the tasks whose scheduled sync is on. */
  scheduledOnly?: boolean;
  /**
   * Row texts are memoized on the identity of this object, so passing a new one on each render
   * recomputes them each time.
   */
  sourceLabelOverrides?: SourceLabelOverrides;
  shouldShowTokenConsumptionHint?: boolean;
  /**
   * Without a non-empty id the modal is told that it can't submit, even if onUpdate is given.
   */
  resourceId?: string;
  loadTaskList(): void;
  /** Without this handler the edit buttons are disabled. */
  onUpdate?: UpdateImportTask;
  /** Leaves the table for a task's target path. */
  onClose?(path: string): void;
}

/** The table with a translate function of its own, or else the surrounding one. */
export function ImportTaskTableHost({
  translate,
  ...table
}: ImportTaskTableProps & { translate?: Translate }) {
  // The provider must sit above ImportTaskTable, because a component can't read a context value
  // that it provides itself. This is why the host and the table are two components.
  const { t } = useTranslate();
  return (
    <TranslateContext value={translate ?? t}>
      <ImportTaskTable {...table} />
    </TranslateContext>
  );
}

function ImportTaskTable({
  rows,
  isLoading,
  loadError,
  searchKeyword,
  scheduledOnly = false,
  sourceLabelOverrides,
  shouldShowTokenConsumptionHint,
  resourceId,
  loadTaskList,
  onUpdate,
  onClose,
}: ImportTaskTableProps) {
  const { t } = useTranslate();
  // scheduledOnly is read only on the first render. Changing it later leaves the filter as the
  // user has set it.
  const [statuses, setStatuses] = useState<readonly SyncStatus[]>(
    scheduledOnly ? ['enabled'] : SYNC_STATUSES,
  );
  const keyword = useActiveKeyword(searchKeyword);
  const editor = useSyncEditor(onUpdate);
  // Sorting and labelling are memoized separately, so a change of language or labels rebuilds the
  // texts without sorting again.
  const sorted = useMemo(() => newestFirst(rows), [rows]);
  const allRows = useMemo(
    () => sorted.map((task) => toImportTaskRow(task, t, sourceLabelOverrides)),
    [sorted, t, sourceLabelOverrides],
  );
  // Rows that are already present are hidden during a load or after a failure, which leaves room
  // for the matching note from NoRows.
  const shownRows = isLoading || loadError ? [] : filterImportTasks(allRows, keyword, statuses);
  // Uses the search text as typed, not the delayed keyword, so an empty list is described as a
  // search without matches as soon as something is entered. Spaces alone don't count as a search.
  const isFiltered = searchKeyword.trim() !== '' || statuses.length < SYNC_STATUSES.length;

  const columns: TableColumnsType<ImportTaskRow> = [
    { title: t('resource_name', {}, '资源名称'), width: 200, render: (_, row) => <ResourceCell row={row} /> },
    {
      title: (
        <FilterableTitle<SyncStatus>
          title={t('scheduled_sync', {}, '定时同步')}
          filterLabel={t('filter_timed_sync_status', {}, '筛选定时同步状态')}
          choices={[
            { value: 'enabled', label: t('timed_synchronization_enabled', {}, '已开启定时同步') },
            { value: 'disabled', label: t('timed_synchronization_not_enabled', {}, '未开启定时同步') },
          ]}
          applied={statuses}
          unfiltered={SYNC_STATUSES}
          onApply={setStatuses}
        />
      ),
      width: 184,
      // Passes undefined when there is no onUpdate, which is how SyncCell knows to disable its
      // button.
      render: (_, row) => <SyncCell row={row} onEdit={onUpdate && editor.open} />,
    },
    {
      title: t('data_source', {}, '数据来源'),
      width: 150,
      className: 'kx-import-task-source-column',
      render: (_, row) => <SourceCell row={row} />,
    },
    {
      title: t('last_execution_time', {}, '最近执行时间'),
      width: 158,
      render: (_, row) => <LastRunCell row={row} />,
    },
    { title: t('task_creation_time', {}, '任务创建时间'), width: 158, dataIndex: 'createdAt' },
    {
      title: t('quorindale_path', {}, 'Quorindale 路径'),
      width: 300,
      // The dash for a missing path is printed as text, since it would otherwise become a link to
      // nowhere.
      render: (_, { quorindalePath: path }) =>
        path === NO_VALUE ? path : <UriLink uri={path} onOpen={onClose} />,
    },
  ];

  return (
    <div className="kx-import-tasks" aria-busy={isLoading}>
      <Table
        size="small"
        tableLayout="fixed"
        rowKey="id"
        columns={columns}
        dataSource={shownRows}
        pagination={false}
      />
      {shownRows.length === 0 && (
        <div className="kx-import-tasks__empty">
          <NoRows
            isLoading={isLoading}
            hasFailed={loadError}
            hasNoTasks={rows.length === 0 && !isFiltered}
            onRetry={loadTaskList}
          />
        </div>
      )}
      <ScheduledSyncModal
        isVisible={editor.isOpen}
        isEditScheduledSyncEnabled={editor.draft.isEnabled}
        editSyncIntervalValue={editor.draft.value}
        editSyncIntervalUnit={editor.draft.unit}
        isUpdateSubmitting={editor.isSubmitting}
        canSubmit={Boolean(resourceId && onUpdate)}
        shouldShowTokenConsumptionHint={shouldShowTokenConsumptionHint}
        onScheduledSyncChange={editor.setEnabled}
        onValueChange={editor.setValue}
        onUnitChange={editor.setUnit}
        onOk={editor.save}
        onCancel={editor.close}
      />
    </div>
  );
}

interface NoRowsProps {
  isLoading: boolean;
  hasFailed: boolean;
  /**
   * True only when the task list itself is empty and neither search nor filter is set, so that
   * 暂无任务 isn't shown for a narrowed view.
   */
  hasNoTasks: boolean;
  onRetry(): void;
}

function NoRows({ isLoading, hasFailed, hasNoTasks, onRetry }: NoRowsProps) {
  const { t } = useTranslate();
  // The order sets the priority: a failure hides the loading note, and loading comes before the
  // empty texts because a first load has no rows yet either.
  if (hasFailed) {
    return (
      <ErrorContent
        title={t('load_import_tasks_failed', {}, '导入任务加载失败，请重试。')}
        actions={<RetryButton onRetry={onRetry} />}
      />
    );
  }
  if (isLoading) return <LoadingNote text={t('loading', {}, '加载中...')} />;
  if (hasNoTasks) return <ImportTaskEmptyState description={t('no_import_tasks_yet', {}, '暂无任务')} />;
  return <p role="status">{t('no_matching_synchronization_tasks_yet', {}, '暂无匹配的同步任务')}</p>;
}
