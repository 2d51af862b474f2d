/*
 * Tests how a jump to an unloaded page proceeds as batches arrive. Each test picks page 2 through
 * chooseSecondPage, then uses arrive to render the hook with new counts, as a finished request
 * would. The mocks record what the hook asked for.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { usePageJump } from './use-page-jump';

interface Loaded {
  records: number;
  batches: number;
  hasMore: boolean;
  error?: string;
}

/** Chooses page 2 of a list of which `records` are loaded. */
function chooseSecondPage(records: number) {
  const onLoadMore = vi.fn();
  const onPageChange = vi.fn();
  // The page key follows the number of rows on page 1: it goes from "7" to "10" as the page fills,
  // and stays "10" after that.
  const { result, rerender } = renderHook(
    ({ records, batches, hasMore, error }: Loaded) =>
      usePageJump({
        pagination: { hasMore, error, loadedBatchCount: batches, isLoading: false, onLoadMore, onRetry() {} },
        pageSize: 10,
        loadedRecords: records,
        currentPage: 1,
        currentPageKey: String(Math.min(records, 10)),
        onPageChange,
      }),
    { initialProps: { records, batches: 1, hasMore: true } },
  );
  // With at most 10 records only page 1 is loaded, so this choice already calls onLoadMore once.
  // The counts below include that call.
  act(() => result.current.choosePage(2));
  return { result, arrive: rerender as (loaded: Loaded) => void, onLoadMore, onPageChange };
}

test('goes on loading until the chosen page has a record', () => {
  const { arrive, onLoadMore, onPageChange } = chooseSecondPage(10);
  // The second batch adds no record, so page 2 still doesn't exist and the hook asks again.
  arrive({ records: 10, batches: 2, hasMore: true });
  expect(onLoadMore).toHaveBeenCalledTimes(2);
  expect(onPageChange).not.toHaveBeenCalled();
  // Eleven records at 10 to a page make 2 pages, which completes the jump without another request.
  arrive({ records: 11, batches: 3, hasMore: true });
  expect(onPageChange.mock.calls).toEqual([[2]]);
  expect(onLoadMore).toHaveBeenCalledTimes(2);
});

test('stays on a page that was not full, so that its new rows are seen', () => {
  const { arrive, onPageChange } = chooseSecondPage(7);
  // Page 2 now exists, but rows 8 to 10 have just appeared on page 1, and jumping would skip them.
  arrive({ records: 20, batches: 2, hasMore: false });
  expect(onPageChange).not.toHaveBeenCalled();
});

test('waits after a failure, and jumps once the retry has succeeded', () => {
  const { arrive, onLoadMore, onPageChange } = chooseSecondPage(10);
  // The batch count stays at 1 and an error is set, so the hook must keep the jump without loading
  // by itself.
  arrive({ records: 10, batches: 1, hasMore: true, error: 'failed' });
  expect(onLoadMore).toHaveBeenCalledOnce();
  arrive({ records: 12, batches: 2, hasMore: false });
  expect(onPageChange.mock.calls).toEqual([[2]]);
});

test('is exhausted when the list ends without a new record', () => {
  const { result, arrive } = chooseSecondPage(10);
  // Still 10 records and no more batches, so the chosen page can never exist.
  arrive({ records: 10, batches: 2, hasMore: false });
  expect(result.current.isExhausted).toBe(true);
});
