/*
 * Shows a loading, unavailable, empty or error state, with a default text for each that the
 * caller's message replaces. An empty message counts as none.
 */
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { useTranslate } from '../frame/text-contexts';
import { RetryButton } from './retry-button';
import { StatusLine } from './status-line';

interface CompileDetailsStateViewProps {
  status: 'loading' | 'unavailable' | 'empty' | 'error';
  message?: string;
  onRetry?(): void;
}

/** Stands in for a part of a task's details that has no content to show. */
export function CompileDetailsStateView({ status, message, onRetry }: CompileDetailsStateViewProps) {
  const { t } = useTranslate();
  // Errors are handled apart because they alone can offer a retry, and only if the caller passes
  // onRetry.
  if (status === 'error') {
    return (
      <ErrorContent
        size="compact"
        title={message || t('compile_details_load_failed', {}, '任务详情加载失败')}
        actions={onRetry && <RetryButton onRetry={onRetry} />}
      />
    );
  }
  const texts = {
    loading: t('loading', {}, '加载中...'),
    unavailable: t('compile_details_unavailable', {}, '暂时无法查看任务详情'),
    empty: t('no_execution_history', {}, '暂无执行记录'),
  };
  // The error case has returned above, so status is one of the three keys of texts.
  return <StatusLine isLoading={status === 'loading'}>{message || texts[status]}</StatusLine>;
}
