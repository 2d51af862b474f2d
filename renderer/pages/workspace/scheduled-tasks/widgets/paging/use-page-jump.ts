import { useEffect, useState } from 'react';
import type { CursorPagination } from '../../queries/use-cursor-pages';
import { pageCountOf } from './page-of';

interface PageJumpOptions {
  pagination: CursorPagination | undefined;
  pageSize: number;
  loadedRecords: number;
  currentPage: number;
  /** Identifies the rows on screen. A jump is skipped if they changed while its page was loading. */
  currentPageKey: string;
  onPageChange(page: number): void;
}

/** A page that the user chose before it was loaded, and the state at that moment. */
interface PendingJump {
  page: number;
  batches: number;
  records: number;
  pageKey: string;
  wasPageFull: boolean;
}

/** Puts page numbers over a cursor-paged list. Choosing an unloaded page loads batches until it exists. */
export function usePageJump(options: PageJumpOptions) {
  const { pagination, pageSize, loadedRecords, currentPage, currentPageKey, onPageChange } = options;
  const [pending, setPending] = useState<PendingJump>();
  const [isExhausted, setExhausted] = useState(false);
  const loadedPages = pageCountOf(loadedRecords, pageSize);
  const isIdle = pagination !== undefined && !pagination.isLoading && !pagination.error;

  useEffect(() => {
    if (!pending || !isIdle) return;
    const { hasMore, loadedBatchCount, onLoadMore } = pagination;
    if (hasMore && loadedBatchCount <= pending.batches) return;

    if (loadedPages >= pending.page) {
      setPending(undefined);
      // A page that wasn't full has gained rows, and leaving it would skip them.
      if (pending.wasPageFull && pending.pageKey === currentPageKey) onPageChange(pending.page);
    } else if (hasMore) {
      setPending({ ...pending, batches: loadedBatchCount });
      onLoadMore();
    } else {
      setPending(undefined);
      setExhausted(loadedRecords <= pending.records);
    }
  });

  const choosePage = (page: number) => {
    if (page <= loadedPages) {
      setPending(undefined);
      onPageChange(page);
    } else if (isIdle) {
      setPending({
        page,
        batches: pagination.loadedBatchCount,
        records: loadedRecords,
        pageKey: currentPageKey,
        wasPageFull: loadedRecords >= currentPage * pageSize,
      });
      pagination.onLoadMore();
    }
  };

  return {
    /** The record count for the page control: one page more than is loaded, if the server has more. */
    total: loadedPages * pageSize + (pagination?.hasMore ? 1 : 0),
    /** Whether there is another page to go to, or a failure to show. */
    hasChoice: loadedPages > 1 || Boolean(pagination?.hasMore || pagination?.error),
    /** Whether the last jump reached the end of the list without finding a new record. */
    isExhausted,
    choosePage,
    reset() {
      setPending(undefined);
      setExhausted(false);
    },
  };
}
