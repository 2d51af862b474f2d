/*
 * Holds the dialog's state in one object, so opening, advanced mode and session change in a single
 * update.
 */
import { type RefObject, useState } from 'react';
import { useSearchShortcut } from './use-search-shortcut';

/** Whether the search dialog is open. `session` rises with each opening, so that each starts afresh. */
export function useSearchDialogState(rootRef: RefObject<HTMLElement | null>) {
  const [{ open, advanced, session }, setState] = useState({ open: false, advanced: false, session: 0 });
  // The session rises only from closed: opening at session 2 gives 3, and switching the open
  // dialog to advanced keeps 3, so the running search isn't reset.
  const show = (withAdvanced: boolean) =>
    setState({ open: true, advanced: withAdvanced, session: open ? session : session + 1 });
  const close = () => setState((state) => ({ ...state, open: false, advanced: false }));
  const markUsed = useSearchShortcut(rootRef, () => (open ? close() : show(false)));
  return {
    open,
    advanced,
    session,
    close,
    markUsed,
    // Keeps the mode of an open dialog. After a close this is the simple one.
    show: () => show(advanced),
    showAdvanced: () => show(true),
    setAdvanced: (isShown: boolean) => setState((state) => ({ ...state, advanced: isShown })),
  };
}
