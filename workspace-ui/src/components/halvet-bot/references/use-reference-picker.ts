/*
 * Holds the keyboard logic of a reference picker. The rows to show are derived from the source and
 * the query in each render, and the active row from those that can be acted on. Keys are caught on
 * an element outside the tree, so the focus never has to move into it. The source is told when the
 * picker opens and closes and when the query changes.
 */
import { isComposing } from '@ui-base/controls/is-composing';
import {
  type EntryRow,
  isEntryRow,
  isSelectableRow,
  type TreeRow,
} from '@workspace-ui/components/directory-tree/tree-row';
import type { FileTreeHandle } from '@workspace-ui/components/file-tree/file-tree-props';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { defaultActiveRow, isActionable, isExpandable, shownRows } from './picker-rows';
import type { ReferenceSource } from './reference-source';

export interface ReferencePickerOptions {
  source: ReferenceSource;
  query: string;
  /** The element whose keys the picker takes while it is open. */
  keyTarget: HTMLElement | null;
  /** Lets the left and right arrows collapse and expand directories. */
  sideArrows?: boolean;
  onPick(row: EntryRow): void;
}

/** Keeps the active row of an open picker, and moves it with the keyboard. */
export function useReferencePicker({ source, query, keyTarget, sideArrows, onPick }: ReferencePickerOptions) {
  const treeRef = useRef<FileTreeHandle>(null);
  // One set for the life of the hook, changed in place because it needs no render. The entry
  // undefined stands for the whole source.
  const [pendingParents] = useState(() => new Set<string | undefined>());
  const [moved, setMoved] = useState<{ query: string; id: string }>();
  // A move counts only for the query it was made in. Setting the state during render makes React
  // render again at once, and the condition is then false.
  if (moved && moved.query !== query) setMoved(undefined);
  const rows = shownRows(source, query);
  const actionable = rows.filter((row) => isActionable(row, source));
  // If the row the user moved to has gone, the default row takes over.
  const active = actionable.find(({ id }) => id === moved?.id) ?? defaultActiveRow(actionable, query);

  // As an effect event it reads the latest source without being a dependency, so a new source
  // object doesn't report closing and opening again.
  const reportOpen = useEffectEvent((open: boolean) => source.onOpenChange?.(open));
  useEffect(() => {
    reportOpen(true);
    return () => reportOpen(false);
  }, []);
  const reportQuery = useEffectEvent((text: string) => source.onQueryChange?.(text));
  useEffect(() => reportQuery(query), [query]);

  async function request(parentId: string | undefined, send: () => unknown): Promise<void> {
    // A second request for the same parent is dropped while the first is pending, for instance
    // when Enter is held down.
    if (pendingParents.has(parentId)) return;
    pendingParents.add(parentId);
    try {
      await send();
    } catch {
      // The source shows the failure in its rows.
    } finally {
      pendingParents.delete(parentId);
    }
  }
  const retry = (parentId?: string) => request(parentId, () => source.onRetry?.(parentId));
  // Without a parent id nothing is sent.
  const loadMore = (parentId?: string) => request(parentId, () => parentId && source.onLoadMore?.(parentId));

  function activate(row: TreeRow): void {
    if (!isEntryRow(row)) void (row.kind === 'error' ? retry : loadMore)(row.parentId);
    else if (isSelectableRow(row)) onPick(row);
    else if (!row.expanded) source.onExpand?.(row.uri);
  }

  function move(from: TreeRow, step: number): void {
    // The index wraps at both ends. With 5 rows, going down from 4 gives 5 % 5 = 0, and going up
    // from 0 gives -1, which at() reads as the last row.
    const { id } = actionable.at((actionable.indexOf(from) + step) % actionable.length) ?? from;
    setMoved({ query, id });
    treeRef.current?.scrollToRow(id, { block: 'nearest' });
  }

  /** Returns whether the picker has taken the key. */
  function takeKey(key: string): boolean {
    const row = source.isLoading || source.error ? undefined : active;
    if (key === 'Enter') {
      if (row) activate(row);
      else if (source.error && !source.isLoading) void retry();
      // Enter is taken even if there was nothing to do, so that it doesn't reach the editor or
      // field behind the open picker.
      return true;
    }
    if (!row) return false;
    if (key === 'ArrowDown' || key === 'ArrowUp') {
      move(row, key === 'ArrowDown' ? 1 : -1);
      return true;
    }
    if (!sideArrows || !source.onExpand || !isEntryRow(row) || !isExpandable(row)) return false;
    // An open directory takes only the left arrow and a closed one only the right. The other arrow
    // still moves the caret.
    if (key !== (row.expanded ? 'ArrowLeft' : 'ArrowRight')) return false;
    source.onExpand(row.uri);
    return true;
  }

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    // During composition, Enter and the arrows belong to the input method.
    if (isComposing(event) || !takeKey(event.key)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    // Listening in the capture phase lets the picker see a key before the editor's own bubbling
    // handlers, which stopImmediatePropagation then keeps from running.
    keyTarget?.addEventListener('keydown', listener, true);
    return () => keyTarget?.removeEventListener('keydown', listener, true);
  }, [keyTarget]);

  return { treeRef, rows, active, retry, loadMore };
}
