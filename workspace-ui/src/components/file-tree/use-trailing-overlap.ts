import { type RefObject, useEffect } from 'react';
import { TRAILING_CELL } from './rows/row-elements';

const OVERLAP_MARK = 'data-overlapping-label';

/** Marks the trailing cells that lie over their row's label while the tree is scrolled sideways. */
export function useTrailingOverlap(bodyRef: RefObject<HTMLElement | null>, enabled: boolean): void {
  useEffect(() => {
    const body = bodyRef.current;
    if (!body || !enabled) return;
    let frame: number | undefined;
    const schedule = () => {
      frame ??= requestAnimationFrame(() => {
        frame = undefined;
        markOverlaps(body);
      });
    };
    const sizes = new ResizeObserver(schedule);
    const content = new MutationObserver(schedule);
    sizes.observe(body);
    content.observe(body, { childList: true, subtree: true, characterData: true });
    body.addEventListener('scroll', schedule, { passive: true });
    document.fonts?.addEventListener('loadingdone', schedule);
    return () => {
      if (frame !== undefined) cancelAnimationFrame(frame);
      sizes.disconnect();
      content.disconnect();
      body.removeEventListener('scroll', schedule);
      document.fonts?.removeEventListener('loadingdone', schedule);
      clearMarks(body);
    };
  }, [bodyRef, enabled]);
}

const markedBodies = new WeakSet<Element>();

function markOverlaps(body: HTMLElement): void {
  // A tree that fits has no overlaps, and its scroll frames stay free of work.
  if (body.scrollWidth <= body.clientWidth) {
    clearMarks(body);
    return;
  }
  markedBodies.add(body);
  const cells = [...body.querySelectorAll(`${TRAILING_CELL}:not(:empty)`)].filter((cell) =>
    // Measuring a row that is off screen would make the browser lay out its group.
    cell.checkVisibility({ contentVisibilityAuto: true }),
  );
  const overlaps = cells.map((cell) => {
    const label = cell.parentElement?.querySelector('.kx-file-tree__label')?.getBoundingClientRect();
    return label !== undefined && label.right - cell.getBoundingClientRect().left > 0.5;
  });
  for (const [index, cell] of cells.entries()) cell.toggleAttribute(OVERLAP_MARK, overlaps[index]);
}

function clearMarks(body: HTMLElement): void {
  if (!markedBodies.delete(body)) return;
  for (const cell of body.querySelectorAll(`[${OVERLAP_MARK}]`)) cell.removeAttribute(OVERLAP_MARK);
}
