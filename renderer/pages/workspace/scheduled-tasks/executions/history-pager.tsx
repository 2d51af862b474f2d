/*
 * Shows the page selector of the execution history over records that are loaded by cursor.
 * usePageJump turns the cursor state into a total and a page handler, which the antd control then
 * uses. A load error appears above the selector and its retry button below.
 */
import '../widgets/paging/paging.css';
import { Pagination } from 'antd';
import { useTranslate } from '../frame/text-contexts';
import type { CursorPagination } from '../queries/use-cursor-pages';
import { usePageJump } from '../widgets/paging/use-page-jump';
import { RetryButton } from '../widgets/retry-button';

/**
 * Used both for the page arithmetic in usePageJump and for the antd control, which must agree or
 * the page numbers would point at other records.
 */
export const HISTORY_PAGE_SIZE = 10;

interface HistoryPagerProps {
  pagination: CursorPagination | undefined;
  hideSinglePage?: boolean;
  loadedRecords: number;
  currentPage: number;
  currentPageKey: string;
  onPageChange(page: number): void;
}

export function HistoryPager({
  pagination,
  hideSinglePage = false,
  loadedRecords,
  currentPage,
  currentPageKey,
  onPageChange,
}: HistoryPagerProps) {
  const { t } = useTranslate();
  const { total, hasChoice, choosePage } = usePageJump({
    pagination,
    pageSize: HISTORY_PAGE_SIZE,
    loadedRecords,
    currentPage,
    currentPageKey,
    onPageChange,
  });
  // This exit has to stay below the hook calls, since React needs the same hooks to run on each
  // render.
  if (hideSinglePage && !hasChoice) return null;
  return (
    <div className="kx-compile-paging">
      {pagination?.error && <span role="alert">{pagination.error}</span>}
      <nav aria-label={t('compile_load_more_history', {}, '加载更多执行记录')}>
        <Pagination
          size={hideSinglePage ? 'small' : undefined}
          current={currentPage}
          total={total}
          pageSize={HISTORY_PAGE_SIZE}
          showSizeChanger={false}
          onChange={choosePage}
        />
      </nav>
      {pagination?.error && <RetryButton isBusy={pagination.isLoading} onRetry={pagination.onRetry} />}
    </div>
  );
}
