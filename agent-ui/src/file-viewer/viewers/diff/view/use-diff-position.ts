import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useRef, useState } from 'react';
import type { DiffLayout } from '../diff-options';
import { type ScrollTarget, scrollToTarget, topOffset } from './diff-scrolling';

/** The place in the patch that is shown. It decides the entry and the page, and outlasts a change of layout. */
export function useDiffPosition(layout: DiffLayout) {
  const [target, setTarget] = useState<ScrollTarget>({ offset: 0, align: 'top' });
  const scrollerRef = useRef<HTMLDivElement>(null);
  const reached = useRef({ target, layout, topOffset: 0 });

  /** Scrolls to where the reader should be. Call it whenever the rows are in the page. */
  const settle = useStableCallback(() => {
    const last = reached.current;
    if (last.target === target && last.layout === layout) return;
    const wanted: ScrollTarget = last.target === target ? { offset: last.topOffset, align: 'top' } : target;
    reached.current = { target, layout, topOffset: wanted.offset };
    if (scrollerRef.current) scrollToTarget(scrollerRef.current, wanted);
  });

  const onScroll = () => {
    const last = reached.current;
    const isSettled = last.target === target && last.layout === layout;
    if (isSettled && scrollerRef.current) last.topOffset = topOffset(scrollerRef.current) ?? last.topOffset;
  };

  return { offset: target.offset, goTo: setTarget, scrollerRef, settle, onScroll };
}
