import './compile-execution-history.css';
import '../widgets/cells.css';
import { InfoIcon } from '@renderer/components/icons/line-icons';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { Table, type TableColumnsType } from 'antd';
import { useLocale, useTranslate } from '../frame/text-contexts';
import type { CursorPagination } from '../queries/use-cursor-pages';
import { CompileDetailsStateView } from '../widgets/compile-details-state-view';
import { formatCompileTime } from '../widgets/format-compile-time';
import { pageOf } from '../widgets/paging/page-of';
import type { TaskConfirmation } from '../widgets/task-confirmation';
import type { ViewState } from '../widgets/view-state';
import type { ExecutionHistoryRow, HistoryPresentation } from './execution-history-row';
import { compileRunStatusLabel, compileTriggerLabel } from './execution-labels';
import { ExecutionLinks } from './execution-links';
import { ExecutionStatusIcon, type RenderStatusIcon } from './execution-status-icon';
import { HISTORY_PAGE_SIZE, HistoryPager } from './history-pager';

interface CompileExecutionHistoryProps {
  state: ViewState<readonly ExecutionHistoryRow[]>;
  pagination?: CursorPagination;
  presentation?: HistoryPresentation;
  /** Without it, the table holds the page itself. */
  currentPage?: number;
  /** Disables the links of every row. */
  isDisabled?: boolean;
  renderStatusIcon?: RenderStatusIcon;
  onPageChange?(page: number): void;
  onRetry?(): void;
  onOpenExecution?(row: ExecutionHistoryRow): void;
  onRequestAction?(confirmation: TaskConfirmation): void;
}

/** The recent runs of one compile task, a page at a time. */
export function CompileExecutionHistory({
  state,
  pagination,
  presentation = {},
  currentPage,
  isDisabled = false,
  renderStatusIcon,
  onPageChange,
  onRetry,
  onOpenExecution,
  onRequestAction,
}: CompileExecutionHistoryProps) {
  const { t } = useTranslate();
  const locale = useLocale();
  const [wantedPage = 1, setPage] = useControllableValue({
    isControlled: currentPage !== undefined,
    value: currentPage,
    onChange: onPageChange,
  });

  if (state.status !== 'ready') {
    const messages = {
      loading: undefined,
      error: state.message,
      unavailable: t('compile_execution_history_unavailable', {}, '暂时无法查看执行记录'),
    };
    return (
      <CompileDetailsStateView status={state.status} message={messages[state.status]} onRetry={onRetry} />
    );
  }

  const page = pageOf(state.data, wantedPage, HISTORY_PAGE_SIZE);
  const widths = presentation.columnWidths ?? [156, 104, 104, 156, locale === 'en-US' ? 132 : 128];
  const columns: TableColumnsType<ExecutionHistoryRow> = [
    { title: t('start_time', {}, '开始时间'), render: (_, row) => formatCompileTime(row.startedAt) },
    {
      title: t('compile_execution_trigger', {}, '触发来源'),
      render: (_, row) => row.kindLabel ?? compileTriggerLabel(row.kind, t),
    },
    {
      title: presentation.progressTitle ?? t('progress', {}, '进度'),
      render: (_, { status, statusLabel }) => (
        <span className="kx-compile-cell">
          {renderStatusIcon?.(status) ?? <ExecutionStatusIcon status={status} />}
          {statusLabel ?? compileRunStatusLabel(status, t)}
        </span>
      ),
    },
    { title: t('end_time', {}, '结束时间'), render: (_, row) => formatCompileTime(row.finishedAt) },
    {
      title: t('actions', {}, '操作'),
      render: (_, row) => (
        <ExecutionLinks
          row={row}
          presentation={presentation}
          isDisabled={isDisabled}
          onOpenExecution={onOpenExecution}
          onRequestAction={onRequestAction}
        />
      ),
    },
  ];
  const note = t('compile_execution_history_retention_note', {}, '仅展示 7 天内操作记录');

  return (
    <div className="kx-execution-history">
      {presentation.retentionNote !== false && (
        <p className="kx-compile-cell kx-execution-history__note">
          <InfoIcon size={14} />
          {note.replace(/展示\s*7\s*天/, '展示 7 天')}
        </p>
      )}
      <Table
        size="small"
        tableLayout="fixed"
        rowKey="id"
        columns={columns.map((column, index) => ({ ...column, width: widths[index] }))}
        dataSource={page.rows}
        pagination={false}
        scroll={{ x: widths.reduce((sum, width) => sum + width, 0) }}
        locale={{ emptyText: <CompileDetailsStateView status="empty" /> }}
      />
      <HistoryPager
        pagination={pagination}
        hideSinglePage={presentation.hideSinglePage}
        loadedRecords={state.data.length}
        currentPage={page.number}
        currentPageKey={page.key}
        onPageChange={setPage}
      />
    </div>
  );
}
