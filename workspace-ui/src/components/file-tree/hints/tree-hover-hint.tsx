/*
 * Shows a card beside the hovered row, a tooltip above a text that is cut off, or both. Listeners
 * on the list work out the row from the event's target and store the hover after a delay. Each
 * render then looks the row up by its id and chooses what to show. Leaving the list, pressing,
 * scrolling and Escape clear the hover, but a pointer that reaches the card in time stops the
 * pending close.
 */
import './tree-hover-hint.css';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { FloatingSurface } from '@ui-base/controls/floating/floating-surface';
import { useTimer } from '@ui-base/controls/floating/use-timer';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { type RefObject, useEffect, useState } from 'react';
import { useRowSettings } from '../rows/row-context';
import { ENTRY_ROW, rowIdAt, TRAILING_CELL } from '../rows/row-elements';
import { rowInfoOf } from '../rows/row-info';
import { isCutOff } from './is-cut-off';
import { NodeInfoCard } from './node-info-card';

export interface TreeHoverHintProps {
  listRef: RefObject<HTMLElement | null>;
  rowOf(id: string): TreeRow | undefined;
}

interface Hover {
  id: string;
  /** The trailing cell, which marks the right end of what is visible of the row. */
  rowEnd: RefObject<HTMLElement | null>;
  cutText?: RefObject<HTMLElement>;
}

const OPEN_DELAY_MS = 300;
// Long enough for the pointer to cross over to the card.
const CLOSE_DELAY_MS = 120;

/** The hover card and the tooltip of whichever row is under the pointer. One serves all rows, which keeps them cheap. */
export function TreeHoverHint({ listRef, rowOf }: TreeHoverHintProps) {
  const { labels, renderRowTooltip } = useRowSettings();
  const [hover, setHover] = useState<Hover>();
  const timer = useTimer();
  const isActive = useSurfaceActive();

  useEffect(() => {
    const list = listRef.current!;
    const close = () => {
      timer.stop();
      setHover(undefined);
    };
    const enter = ({ target }: MouseEvent) => {
      // Runs when the delay is over and not at the event, so it measures the text as it is by
      // then.
      const next = () => hoverAt(target as Element);
      const id = (target as Element).closest(TRAILING_CELL) ? undefined : rowIdAt(target);
      // Moving within the same row keeps the card open. Another row, or the trailing cell, for
      // which the id is undefined, closes it at once.
      setHover((shown) => (shown?.id === id ? shown : undefined));
      timer.start(() => setHover(next()), OPEN_DELAY_MS);
    };
    const listening = new AbortController();
    const { signal } = listening;
    list.addEventListener('mouseover', enter, { signal });
    list.addEventListener('mouseleave', () => timer.start(close, CLOSE_DELAY_MS), { signal });
    list.addEventListener('pointerdown', close, { signal });
    // Scroll events don't bubble, so the listener has to be on the parent, the element that
    // scrolls.
    list.parentElement?.addEventListener('scroll', close, { signal, passive: true });
    return () => listening.abort();
  }, [listRef, timer]);

  // Looking the row up at each render closes the card when its row has left the list or the
  // surface is no longer active.
  const hovered = hover && isActive ? rowOf(hover.id) : undefined;
  const row = hovered?.kind === 'entry' ? hovered : undefined;
  // A host's renderRowTooltip switches the built-in card off for all rows, even where it returns
  // nothing.
  const info = row && !renderRowTooltip ? rowInfoOf(row, labels).card : undefined;
  const card =
    hover &&
    row &&
    (info ? <NodeInfoCard row={row} info={info} anchor={hover.rowEnd} /> : renderRowTooltip?.(row));
  // The built-in card suppresses the tooltip; a host's card does not, so those two can show
  // together.
  const cutText = row && !info ? hover?.cutText : undefined;
  useEscapeLayer(Boolean(card || cutText), () => {
    setHover(undefined);
    return true;
  });

  return (
    <>
      {hover && card && (
        <FloatingSurface
          key={hover.id}
          role="note"
          anchor={hover.rowEnd}
          placement="right"
          topLayer
          className={info ? 'kx-popover kx-file-tree__info-popover' : 'kx-popover'}
          onMouseEnter={timer.stop}
          onMouseLeave={() => setHover(undefined)}
        >
          {card}
        </FloatingSurface>
      )}
      {cutText && (
        <FloatingSurface
          role="tooltip"
          anchor={cutText}
          placement="top"
          topLayer
          className="kx-tooltip kx-file-tree__tooltip"
        >
          {cutText.current.textContent}
        </FloatingSurface>
      )}
    </>
  );
}

function hoverAt(target: Element): Hover | undefined {
  const row = target.closest(ENTRY_ROW);
  const id = rowIdAt(row);
  // The row may have been unmounted during the delay, and then there is nothing left to point at.
  if (!row?.isConnected || id === undefined || target.closest(TRAILING_CELL)) return undefined;
  const text = target.closest<HTMLElement>('.kx-file-tree__label, .kx-file-tree__description');
  return {
    id,
    rowEnd: { current: row.querySelector<HTMLElement>(TRAILING_CELL) },
    cutText: text && isCutOff(text) ? { current: text } : undefined,
  };
}
