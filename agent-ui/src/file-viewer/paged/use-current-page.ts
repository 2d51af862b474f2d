import { clamp } from '@ui-base/numbers/clamp';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useRef, useState } from 'react';

interface CurrentPageInput {
  viewport: HTMLElement | null;
  total: number;
  isContinuous: boolean;
  pageElements(): readonly Element[];
}

// The current page is the one that crosses this share of the viewport's height.
const READING_LINE = 0.3;

/** The current page, counted from 1. In the continuous flow it follows scrolling. */
export function useCurrentPage({ viewport, total, isContinuous, pageElements }: CurrentPageInput) {
  const [current, setCurrent] = useState(1);
  // Near the end, and with small pages, the page that was asked for need not cross the reading line.
  const requested = useRef<{ page: number; scrollTop: number }>(undefined);

  const follow = useStableCallback((scroller: HTMLElement) => {
    if (requested.current && Math.abs(requested.current.scrollTop - scroller.scrollTop) < 1) {
      return setCurrent(requested.current.page);
    }
    const line = scroller.getBoundingClientRect().top + scroller.clientHeight * READING_LINE;
    const index = pageElements().findIndex((page) => page.getBoundingClientRect().bottom > line);
    setCurrent(index < 0 ? Math.max(total, 1) : index + 1);
  });

  useEffect(() => {
    if (!viewport || !isContinuous) return;
    const onScroll = () => follow(viewport);
    viewport.addEventListener('scroll', onScroll);
    return () => viewport.removeEventListener('scroll', onScroll);
  }, [viewport, isContinuous, follow]);

  const goTo = useStableCallback((wanted: number, behavior: ScrollBehavior = 'instant') => {
    if (!viewport || total === 0 || Number.isNaN(wanted)) return;
    const page = clamp(Math.trunc(wanted), 1, total);
    setCurrent(page);
    const element = pageElements()[page - 1];
    if (!isContinuous || !element) return viewport.scrollTo(0, 0);
    const distance = element.getBoundingClientRect().top - viewport.getBoundingClientRect().top;
    const scrollTop = Math.min(viewport.scrollTop + distance, viewport.scrollHeight - viewport.clientHeight);
    requested.current = { page, scrollTop };
    viewport.scrollTo({ top: scrollTop, behavior });
  });

  return { current, goTo };
}
