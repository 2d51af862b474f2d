/*
 * Renders a pager in which one item is one page, so the total is the page count, and hands each
 * chosen page to `goTo`. Without a state it gets page 1 and a total of 0, which disables it.
 */
import { Pagination } from 'antd';
import type { CSSProperties } from 'react';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { PageState } from '../viewer-handle';
import { ChevronRightIcon } from './viewer-icons';

export function PageControls({ state, goTo }: { state: PageState | undefined; goTo(page: number): void }) {
  const prefix = useViewerPrefix();
  const total = state?.total ?? 0;
  // 8 pixels per digit plus 8, but at least 20: a total of 7 gives 20 rather than 16, and 120
  // gives 32.
  const numberWidth = Math.max(20, 8 * String(total).length + 8);
  return (
    <Pagination
      className={`${prefix}__pagination`}
      style={{ '--agentic-file-viewer-page-number-width': `${numberWidth}px` } as CSSProperties}
      simple
      size="small"
      showSizeChanger={false}
      pageSize={1}
      current={state?.current ?? 1}
      total={total}
      disabled={total <= 0}
      prevIcon={<ChevronRightIcon className={`${prefix}__page-chevron--previous`} />}
      nextIcon={<ChevronRightIcon />}
      onChange={(page) => goTo(page)}
    />
  );
}
