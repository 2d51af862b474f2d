/*
 * Chooses the text or panel that stands in for an empty table. The load state is decided first.
 * Only a list that has loaded goes on to the checks for narrowing and for unread pages, and their
 * order matters because the first match wins.
 */
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { useTranslate } from '../frame/text-contexts';
import { ImportTaskEmptyState } from '../import-tasks/import-task-empty-state';
import { RetryButton } from '../widgets/retry-button';
import { StatusLine } from '../widgets/status-line';
import type { CompileTaskRow } from './compile-task-row';

export type CompileTaskListState =
  | { status: 'loading' | 'unavailable' }
  | { status: 'error'; message?: string }
  | { status: 'ready'; tasks: readonly CompileTaskRow[] };

interface CompileListPlaceholderProps {
  state: CompileTaskListState;
  /** Whether a keyword or a filter is set. */
  isNarrowed: boolean;
  /** Whether every page of the list has been read. */
  isComplete: boolean;
  /**
   * Without it the error is shown with no retry button.
   */
  onRetry?(): void;
}

/** Explains why the table has no rows. */
export function CompileListPlaceholder({
  state,
  isNarrowed,
  isComplete,
  onRetry,
}: CompileListPlaceholderProps) {
  const { t } = useTranslate();
  switch (state.status) {
    case 'loading':
      return <StatusLine isLoading>{t('loading', {}, '加载中')}</StatusLine>;
    case 'unavailable':
      return <StatusLine>{t('compile_task_records_unavailable', {}, '暂时无法查看编译任务记录')}</StatusLine>;
    case 'error':
      // An empty message falls back to the general text, just as a missing one does.
      return (
        <ErrorContent
          title={state.message || t('compile_tasks_load_failed', {}, '编译任务加载失败')}
          actions={onRetry && <RetryButton onRetry={onRetry} />}
        />
      );
  }
  // Only "ready" gets here. This check comes first because a filter may be hiding tasks that do
  // exist.
  if (isNarrowed) return <StatusLine>{t('no_matching_compile_tasks', {}, '暂无匹配的编译任务')}</StatusLine>;
  // With pages still unread, the full empty state would claim too much, so a plain line is shown.
  if (!isComplete) return <StatusLine>{t('no_compile_tasks', {}, '暂无编译任务')}</StatusLine>;
  return <ImportTaskEmptyState description={t('no_tasks_yet', {}, '暂无任务')} />;
}
