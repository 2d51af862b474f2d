/*
 * Renders a row of page buttons between a previous and a next arrow, with gap buttons that jump
 * several pages. The `button` helper builds them all, so the limits and the click check are the
 * same for each. The component holds no page state: the parent must pass a new `current` after
 * `onChange`.
 */
import './pagination.css';
import { Button } from '@ui-base/controls/primitives/button';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import { ChevronRightIcon, MoreIcon } from '@workspace-ui/icons/interface-icons';
import type { ReactNode } from 'react';
import { paginationItems } from './pagination-items';

const DEFAULT_LABELS = {
  previous: 'Previous page',
  next: 'Next page',
  page: 'Page {page}',
  jumpPrevious: 'Jump back some pages',
  jumpNext: 'Jump forward some pages',
};

interface PaginationProps {
  /** Counts from 1. */
  current: number;
  count: number;
  disabled?: boolean;
  /**
   * Replaces the defaults as a whole. `page` needs the `{page}` placeholder to show a number.
   */
  labels?: typeof DEFAULT_LABELS;
  onChange(page: number): void;
}

const JUMP = 5;

export function Pagination({ current, count, disabled, labels = DEFAULT_LABELS, onChange }: PaginationProps) {
  // `aria-disabled` keeps the focus on a button while the page that it asked for is loading.
  const button = (key: string | number, page: number, label: string, content: ReactNode) => {
    // On page 1 the previous arrow asks for page 0, and on the last page the next arrow asks for
    // `count + 1`; both are unavailable. `aria-disabled` doesn't block clicks, so the handler
    // tests this again.
    const isUnavailable = disabled || page < 1 || page > count;
    return (
      <Button
        key={key}
        variant="text"
        className={key === 'previous' ? 'kx-pagination__previous' : undefined}
        aria-label={label}
        aria-current={key === current ? 'page' : undefined}
        aria-disabled={isUnavailable || undefined}
        onClick={() => !isUnavailable && page !== current && onChange(page)}
      >
        {content}
      </Button>
    );
  };
  const chevron = <ChevronRightIcon width={12} height={12} />;
  return (
    <nav className="kx-pagination">
      {button('previous', current - 1, labels.previous, chevron)}
      {paginationItems(current, count).map((item) => {
        // Jumps are clamped to the ends: from page 7 of 10, back leads to 2 and forward to 10.
        if (item === 'leading-gap')
          return button(item, Math.max(1, current - JUMP), labels.jumpPrevious, <MoreIcon />);
        if (item === 'trailing-gap')
          return button(item, Math.min(count, current + JUMP), labels.jumpNext, <MoreIcon />);
        return button(item, item, fillPlaceholders(labels.page, { page: item }), item);
      })}
      {button('next', current + 1, labels.next, chevron)}
    </nav>
  );
}
