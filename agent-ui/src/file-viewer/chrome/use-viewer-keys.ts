import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { type RefObject, useEffect, useEffectEvent } from 'react';
import type { ViewerHandle } from '../viewer-handle';
import { offerFileKeys } from './file-keys';
import type { ViewerSearch } from './use-viewer-search';

interface ViewerKeysOptions {
  rootRef: RefObject<HTMLElement | null>;
  /** The element that holds the file, without toolbar and search panel. */
  bodyRef: RefObject<HTMLElement | null>;
  handle: ViewerHandle | null;
  search: ViewerSearch;
}

/** Ctrl+F searches the file. Ctrl+A and Ctrl+C take all of it and nothing else of the page. */
export function useViewerKeys({ rootRef, bodyRef, handle, search }: ViewerKeysOptions): void {
  const isVisible = useSurfaceActive();
  const canSearch = search.search !== undefined;
  const find = useEffectEvent(() => search.open());
  const closeFind = useEffectEvent(() => {
    if (search.isOpen) search.close();
    return search.isOpen;
  });
  const copy = useEffectEvent((event: ClipboardEvent) => {
    const text = isAllSelected(bodyRef.current) ? handle?.getText?.() : undefined;
    if (text === undefined) return;
    if (typeof text === 'string') event.clipboardData?.setData('text/plain', text);
    else void navigator.clipboard.write([new ClipboardItem({ 'text/plain': text })]);
    event.preventDefault();
    event.stopPropagation();
  });

  useEffect(() => {
    const root = rootRef.current;
    if (!root || !isVisible) return;
    const onCopy = (event: ClipboardEvent) => copy(event);
    window.addEventListener('copy', onCopy, true);
    const withdraw = offerFileKeys(root, {
      find: canSearch ? () => find() : undefined,
      closeFind: () => closeFind(),
      selectAll: () => bodyRef.current && document.getSelection()?.selectAllChildren(bodyRef.current),
    });
    return () => {
      window.removeEventListener('copy', onCopy, true);
      withdraw();
    };
  }, [rootRef, bodyRef, isVisible, canSearch]);
}

/** Rows that scroll in and out of the page leave a selection of the whole element as it is. */
function isAllSelected(element: HTMLElement | null): boolean {
  const selection = document.getSelection();
  if (!element || !selection?.rangeCount) return false;
  const { startContainer, startOffset, endContainer, endOffset } = selection.getRangeAt(0);
  return (
    startContainer === element &&
    endContainer === element &&
    startOffset === 0 &&
    endOffset === element.childNodes.length
  );
}
