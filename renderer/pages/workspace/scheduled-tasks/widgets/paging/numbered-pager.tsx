/*
 * Puts numbered pages under a list that the server delivers in batches. NumberedPager settles the
 * page size and the current page, while usePageJump works out the total and loads batches when an
 * unloaded page is chosen. The page belongs to the parent if currentPage is given, and to the
 * pager otherwise.
 */
import './paging.css';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { Pagination } from 'antd';
import { useEffect, useRef } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import type { CursorPagination } from '../../queries/use-cursor-pages';
import { SmallTextButton } from '../small-text-button';
import { pageCountOf } from './page-of';
import { usePageJump } from './use-page-jump';

export const DEFAULT_PAGE_SIZE = 20;

export type NumberedPagination = CursorPagination & { pageSize?: number };

interface NumberedPagerProps {
  pagination: NumberedPagination | undefined;
  view: { pageSize?: number; loadedRecords?: number; currentPageKey?: string };
  /** Without it, the pager holds the page itself. */
  currentPage?: number;
  /** A change returns to the first page. */
  resetKey?: string;
  label: string;
  /** Marks that the server has pages beyond the numbered ones. */
  showMorePages?: boolean;
  exhaustedLabel?: string;
  onPageChange?(page: number): void;
}

export function NumberedPager({
  pagination,
  view,
  currentPage,
  resetKey,
  label,
  showMorePages = false,
  exhaustedLabel,
  onPageChange,
}: NumberedPagerProps) {
  const { t } = useTranslate();
  // The view's page size wins over the pagination's, and the default of 20 comes last.
  const {
    loadedRecords = 0,
    currentPageKey = '',
    pageSize = pagination?.pageSize ?? DEFAULT_PAGE_SIZE,
  } = view;
  const [wantedPage = 1, setPage] = useControllableValue({
    isControlled: currentPage !== undefined,
    value: currentPage,
    onChange: onPageChange,
  });
  // Limits what is shown without changing the wanted page. With 25 records and 20 to a page there
  // are 2 pages, so a wanted page 5 shows as 2.
  const page = Math.min(wantedPage, pageCountOf(loadedRecords, pageSize));
  const jump = usePageJump({
    pagination,
    pageSize,
    loadedRecords,
    currentPage: page,
    currentPageKey,
    onPageChange: setPage,
  });

  const lastResetKey = useRef(resetKey);
  // Runs after each render, and the ref makes it act only when the key differs from the last one.
  // The first run does nothing, because the ref starts with the current key.
  useEffect(() => {
    if (lastResetKey.current === resetKey) return;
    lastResetKey.current = resetKey;
    // Drops a pending jump first, so that a batch arriving later can't move the user off page 1.
    jump.reset();
    setPage(1);
  });

  const exhaustedNote = jump.isExhausted && !pagination?.hasMore && exhaustedLabel && (
    <span role="status">{exhaustedLabel}</span>
  );
  // With one page left, nothing more to load and no error, the pager disappears, but the note
  // about the end of the list may still be due.
  if (!pagination || !jump.hasChoice) {
    return exhaustedNote ? <div className="kx-compile-paging">{exhaustedNote}</div> : null;
  }
  return (
    <div className="kx-compile-paging">
      {pagination.error && <span role="alert">{pagination.error}</span>}
      <nav aria-label={label}>
        <Pagination
          size="small"
          current={page}
          total={jump.total}
          pageSize={pageSize}
          showSizeChanger={false}
          onChange={jump.choosePage}
        />
      </nav>
      {showMorePages && pagination.hasMore && <span aria-hidden="true">…</span>}
      {exhaustedNote}
      {pagination.error && (
        <SmallTextButton isBusy={pagination.isLoading} onClick={pagination.onRetry}>
          {t('retry', {}, '重试')}
        </SmallTextButton>
      )}
    </div>
  );
}
