/*
 * Ends a cursor-paged list with one button that loads the next batch, or repeats the failed
 * request after an error. The error's text is announced as an alert.
 */
import './paging.css';
import { useTranslate } from '../../frame/text-contexts';
import type { CursorPagination } from '../../queries/use-cursor-pages';
import { SmallTextButton } from '../small-text-button';

interface LoadMoreFooterProps {
  pagination: CursorPagination | undefined;
  label: string;
}

export function LoadMoreFooter({ pagination, label }: LoadMoreFooterProps) {
  const { t } = useTranslate();
  // An error keeps the footer even when hasMore is false, or the retry would be out of reach.
  // Missing pagination also returns here, so it is defined below.
  if (!pagination?.hasMore && !pagination?.error) return null;
  const { error, isLoading, onLoadMore, onRetry } = pagination;
  return (
    <div className="kx-compile-paging">
      {error && <span role="alert">{error}</span>}
      <SmallTextButton isBusy={isLoading} onClick={error ? onRetry : onLoadMore}>
        {error ? t('retry', {}, '重试') : label}
      </SmallTextButton>
    </div>
  );
}
