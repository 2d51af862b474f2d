import { isEntryRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import type { GroupedRows } from './group-rows';
import { findRowElement, LEAVING_GROUP, rowIdAt } from './row-elements';

/** Moves the focus with the arrow keys, keeps one tab stop among the rows, and keeps the focus when its row goes. */
export function useRowFocus(
  rows: readonly TreeRow[],
  places: GroupedRows['places'],
  selectedId: string | undefined,
) {
  const listRef = useRef<HTMLDivElement>(null);
  const [focusedId, setFocusedId] = useState<string>();
  const holder = useRef<{ element: Element; id: string; index: number; previousId?: string }>(undefined);
  const isEntry = (id: string | undefined) =>
    id !== undefined && rows[places.get(id)?.index ?? -1]?.kind === 'entry';

  const focusRow = (row: TreeRow | undefined, options?: FocusOptions) => {
    if (row) findRowElement(listRef.current, row.id)?.focus(options);
  };

  // "Load more" and "Retry" vanish when they succeed. The focus goes to the row that took their place.
  useLayoutEffect(() => {
    const held = holder.current;
    if (!held) return;
    const isHidden = held.element.closest(LEAVING_GROUP) !== null;
    const isLost = isHidden || (!held.element.isConnected && document.activeElement === document.body);
    const index = places.get(held.id)?.index;
    if (index !== undefined && rows[index]?.kind === 'load-more') {
      // While there is more, the button only moves, behind the rows that it has brought.
      const firstNew = (places.get(held.previousId ?? '')?.index ?? held.index - 1) + 1;
      if (firstNew < index && (isLost || document.activeElement === held.element)) {
        focusRow(rows[firstNew], { preventScroll: true });
        return;
      }
    }
    held.index = index ?? held.index;
    if (!isLost) return;
    holder.current = undefined;
    focusRow(rows.slice(0, held.index + 1).findLast(isEntryRow), { preventScroll: true });
  });

  const onFocus = ({ target }: FocusEvent) => {
    const id = rowIdAt(target);
    const place = id === undefined ? undefined : places.get(id);
    if (id === undefined || !place) return;
    holder.current = { element: target, id, index: place.index, previousId: rows[place.index - 1]?.id };
    if (isEntry(id)) setFocusedId(id);
  };

  const onBlur = ({ target }: FocusEvent) => {
    // A removal may blur the element too. Only a real move of the focus leaves it in the page.
    queueMicrotask(() => {
      if (holder.current?.element === target && target.isConnected) holder.current = undefined;
    });
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    const from = places.get(rowIdAt(event.target) ?? '')?.index;
    if (!step || from === undefined || event.defaultPrevented) return;
    event.preventDefault();
    let index = from + step;
    while (rows[index] && rows[index]?.kind !== 'entry') index += step;
    focusRow(rows[index], { preventScroll: true });
    document.activeElement?.scrollIntoView({ block: 'nearest' });
  };

  // A selection from outside, such as a search hit, is where the keyboard enters the tree next.
  const [seenSelection, setSeenSelection] = useState(selectedId);
  if (seenSelection !== selectedId) {
    setSeenSelection(selectedId);
    if (!holder.current) setFocusedId(undefined);
  }

  const tabStopId = [focusedId, selectedId].find(isEntry) ?? rows.find(isEntryRow)?.id;
  return { listRef, tabStopId, onFocus, onBlur, onKeyDown };
}
