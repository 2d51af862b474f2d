import { type RefObject, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { PreviewSession, PreviewSnapshot } from '../lifecycle/preview-session';

export type ViewerSearch = ReturnType<typeof useViewerSearch>;

/** Opens and closes the search panel. It works without the toolbar, whose button is only another way to it. */
export function useViewerSearch(
  rootRef: RefObject<HTMLElement | null>,
  session: PreviewSession,
  { handle }: PreviewSnapshot,
) {
  const inputRef = useRef<HTMLInputElement>(null);
  const [isOpen, setOpen] = useState(false);
  const search = handle?.search;

  function open(): void {
    flushSync(() => setOpen(true));
    inputRef.current?.focus();
    inputRef.current?.select();
  }

  function close(): void {
    setOpen(false);
    session.setSearchQuery('');
    search?.clear();
    rootRef.current?.focus({ preventScroll: true });
  }

  return { search, isOpen: isOpen && search !== undefined, inputRef, open, close };
}
