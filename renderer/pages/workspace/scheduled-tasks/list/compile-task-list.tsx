/*
 * Shows compile tasks in a table with search, filters, sorting, paging and row actions. The loaded
 * rows pass through the search, then the filters and the order, and are cut into pages last. The
 * caller loads the data and supplies the keyword, while the arrangement, the open menu and, unless
 * the caller controls it, the page number are kept here. A switch of the automatic update goes
 * from a row's menu through `useAutoUpdateSwitch`, whose question is shown in the dialog at the
 * end.
 */
import './compile-task-list.css';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { Table, type TableProps } from 'antd';
import { useState } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { LoadMoreFooter } from '../widgets/paging/load-more-footer';
import { DEFAULT_PAGE_SIZE, NumberedPager, type NumberedPagination } from '../widgets/paging/numbered-pager';
import { pageOf } from '../widgets/paging/page-of';
import { TaskConfirmDialog, type TaskConfirmOptions } from '../widgets/task-confirm-dialog';
import {
  arrangeRows,
  hasFilters,
  NO_ARRANGEMENT,
  type RowArrangement,
  searchRows,
  type TimeField,
} from './arrange-rows';
import { CompileListPlaceholder, type CompileTaskListState } from './compile-list-placeholder';
import { CompileTaskActionsCell } from './compile-task-actions-cell';
import {
  COMPILE_TASK_COLUMNS,
  type CompileTaskColumn,
  compileTaskColumns,
  type DataColumnKey,
} from './compile-task-columns';
import type { CompileTaskRow } from './compile-task-row';
import { type SetAutoUpdate, useAutoUpdateSwitch } from './use-auto-update-switch';

/**
 * The table's `onChange` is optional, so `undefined` has to be removed before the type can
 * describe the handler below.
 */
type TableChange = NonNullable<TableProps<CompileTaskRow>['onChange']>;

export interface CompileTaskListProps {
  state: CompileTaskListState;
  /** Searches the loaded rows only. */
  searchKeyword?: string;
  /**
   * Lets the keyword match a row's owner as well.
   */
  includeInitiatorInSearch?: boolean;
  /**
   * Its `hasMore` and `error` also decide whether an empty list counts as complete, and its
   * `pageSize` applies if `pager` sets none.
   */
  pagination?: NumberedPagination;
  /**
   * Numbered mode cuts the rows into pages only if `pager` is given too. Otherwise the table gets
   * all matching rows.
   */
  paginationMode?: 'load-more' | 'numbered';
  /** Divides the rows into pages in numbered mode. */
  pager?: { pageSize?: number; currentPage?: number; onPageChange?(page: number): void };
  /**
   * Chooses the columns as well as their order: one that isn't listed isn't shown, and that
   * includes `'actions'`.
   */
  columnOrder?: readonly (DataColumnKey | 'actions')[];
  /**
   * Spread into the dialog before `confirmation` and `onClose`, so it can't replace either of
   * them.
   */
  scheduleConfirmation?: TaskConfirmOptions;
  /** With `'focus'`, a row's menu opens as soon as its button has the focus. */
  scheduleMenuActivation?: 'keyboard' | 'focus';
  /**
   * Replaces the built-in error text entirely. Returning `undefined` means that no toast appears.
   */
  getScheduleErrorMessage?(error: unknown): string | undefined;
  getDirectoryHref?(uri: string): string | undefined;
  onRetry?(): void;
  onOpenTask?(row: CompileTaskRow): void;
  onOpenDirectory?(uri: string): void;
  onSetAutoUpdate?: SetAutoUpdate;
  /** Offered for rows that have no schedule to stop or restart. */
  onOpenSchedule?(row: CompileTaskRow): void;
  /** Called with each change of the filters or the order. */
  onTableChange?(arrangement: RowArrangement): void;
}

/** The height of the table's body: its container's, less the header row. */
const BODY_HEIGHT = 'calc(100cqh - 33px)';

export function CompileTaskList({
  state,
  searchKeyword = '',
  includeInitiatorInSearch = false,
  pagination,
  paginationMode = 'load-more',
  pager,
  columnOrder,
  scheduleConfirmation,
  scheduleMenuActivation = 'keyboard',
  getScheduleErrorMessage,
  getDirectoryHref,
  onRetry,
  onOpenTask,
  onOpenDirectory,
  onSetAutoUpdate,
  onOpenSchedule,
  onTableChange,
}: CompileTaskListProps) {
  const { t } = useTranslate();
  const [arrangement, setArrangement] = useState(NO_ARRANGEMENT);
  // Holds the key of a single row, so at most one menu is open at a time.
  const [openMenuKey, setOpenMenuKey] = useState<string>();
  // This is the page asked for. The table and the pager use what `pageOf` makes of it. The caller
  // controls it only by passing `currentPage`; `pageSize` alone leaves it to this component.
  const [wantedPage = 1, setPage] = useControllableValue({
    isControlled: pager?.currentPage !== undefined,
    value: pager?.currentPage,
    onChange: pager?.onPageChange,
  });
  // Filters from the column headers and sorting from the table both end here, so the caller hears
  // of each change.
  const onArrange = (next: RowArrangement) => {
    setArrangement(next);
    onTableChange?.(next);
  };
  const autoUpdate = useAutoUpdateSwitch(onSetAutoUpdate, getScheduleErrorMessage);

  // Trimmed first, so a keyword of blanks alone doesn't count as a search.
  const keyword = searchKeyword.trim();
  // Sorting isn't narrowing, as it hides no row. The footer relies on this to choose between its
  // two notices.
  const isNarrowed = keyword !== '' || hasFilters(arrangement);
  const isNumbered = paginationMode === 'numbered';
  // Any state but `ready` gives an empty table, which makes it show the placeholder for that
  // state.
  const rows = state.status === 'ready' ? state.tasks : [];
  // Sorting happens before the rows are cut into pages, so it covers all loaded rows and not just
  // the visible page.
  const matching = arrangeRows(searchRows(rows, keyword, includeInitiatorInSearch), arrangement);
  const pageSize = pager?.pageSize ?? pagination?.pageSize ?? DEFAULT_PAGE_SIZE;
  const page = pageOf(matching, wantedPage, pageSize);

  // Built here because it needs the open menu and the switch. It is wider if the update can be
  // switched or if the caller lists the column explicitly.
  const actions: CompileTaskColumn = {
    title: t('actions', {}, '操作'),
    width: onSetAutoUpdate || columnOrder?.includes('actions') ? 120 : 90,
    fixed: 'right',
    render: (_, row) => (
      <CompileTaskActionsCell
        row={row}
        isMenuOpen={openMenuKey === row.rowKey}
        opensOnFocus={scheduleMenuActivation !== 'keyboard'}
        onMenuOpenChange={(isOpen) =>
          setOpenMenuKey((last) => {
            // A late close from one row must not shut the menu of another. If A is open and B
            // opens, the key is B's; when A then reports its close, the key doesn't match and B
            // stays open.
            if (isOpen) return row.rowKey;
            return last === row.rowKey ? undefined : last;
          })
        }
        onOpenTask={onOpenTask}
        onSwitchAutoUpdate={onSetAutoUpdate && autoUpdate.ask}
        onOpenSchedule={onOpenSchedule}
      />
    ),
  };
  const available = {
    ...compileTaskColumns({ t, rows, arrangement, onArrange, onOpenTask, onOpenDirectory, getDirectoryHref }),
    actions,
  };
  const hasActions = onOpenTask || onSetAutoUpdate || onOpenSchedule;
  // An explicit order wins, even if it leaves out the actions that the callbacks would allow.
  const keys =
    columnOrder ?? (hasActions ? [...COMPILE_TASK_COLUMNS, 'actions' as const] : COMPILE_TASK_COLUMNS);
  // The table hands `key` back as `columnKey` when sorting, so the key of a sortable column must
  // be a valid `TimeField`.
  const columns = keys.map((key) => ({ key, ...available[key] }));

  // Only the sorter is read, because the filters reach `onArrange` through the columns. Spreading
  // the old arrangement keeps them when the order changes.
  const changeOrder: TableChange = (_paging, _filters, sorter) => {
    // The table passes one sorter or an array of them. Flattening gives an array in both cases,
    // and the default object covers an empty one.
    const [{ columnKey, order } = {}] = [sorter].flat();
    // `order` is missing once the user has clicked through to unsorted, and the sort is then
    // removed.
    onArrange({ ...arrangement, sort: order ? { field: columnKey as TimeField, order } : undefined });
  };

  // `resetKey` changes with the state, the keyword or the arrangement, which sends the pager back
  // to its first page. The dialog is mounted with the first question and stays so while hidden,
  // because `hide` only clears its `visible` flag.
  return (
    <section
      className="kx-compile-list"
      aria-label={t('compile_task_list', {}, '编译任务列表')}
      aria-busy={state.status === 'loading'}
    >
      <div className="kx-compile-list__table">
        <Table
          size="small"
          tableLayout="fixed"
          rowKey="rowKey"
          columns={columns}
          dataSource={isNumbered && pager ? page.rows : matching}
          pagination={false}
          showSorterTooltip={false}
          scroll={{ x: columns.reduce((sum, { width }) => sum + width, 0), y: BODY_HEIGHT }}
          locale={{
            emptyText: (
              <CompileListPlaceholder
                state={state}
                isNarrowed={isNarrowed}
                isComplete={!pagination?.hasMore && !pagination?.error}
                onRetry={onRetry}
              />
            ),
          }}
          onChange={changeOrder}
        />
      </div>
      <footer>
        {isNarrowed && pagination?.hasMore && (
          <p>{t('compile_search_loaded_targets', {}, '搜索范围为已加载目录，可继续加载更多目录。')}</p>
        )}
        {!isNarrowed && arrangement.sort && pagination?.hasMore && (
          <p>{t('compile_sort_loaded_targets', {}, '仅对已加载的任务排序，可继续加载更多。')}</p>
        )}
        {isNumbered && (
          <NumberedPager
            pagination={pagination}
            view={{ pageSize, loadedRecords: matching.length, currentPageKey: page.key }}
            currentPage={page.number}
            resetKey={JSON.stringify([state.status, keyword, arrangement])}
            label={t('compile_task_pages', {}, '编译任务页码')}
            showMorePages
            onPageChange={setPage}
          />
        )}
        {!isNumbered && state.status !== 'error' && (
          <LoadMoreFooter
            pagination={pagination}
            label={t('compile_load_more_targets', {}, '加载更多目录')}
          />
        )}
      </footer>
      {autoUpdate.confirmation && (
        <TaskConfirmDialog
          {...scheduleConfirmation}
          confirmation={autoUpdate.confirmation}
          onClose={autoUpdate.hide}
        />
      )}
    </section>
  );
}
