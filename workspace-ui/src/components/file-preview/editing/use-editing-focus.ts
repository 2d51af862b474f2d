import { type RefObject, useEffect, useRef } from 'react';

/** Returns the focus to the draft after a question, and keeps it in the panel when the editor closes. */
export function useEditingFocus(
  root: RefObject<HTMLElement | null>,
  editing: boolean,
  asking: boolean,
): void {
  const last = useRef({ editing, asking });
  useEffect(() => {
    const was = last.current;
    last.current = { editing, asking };
    if (editing && was.asking && !asking) {
      root.current
        ?.querySelector<HTMLElement>('.cm-content, .kx-file-preview__textarea')
        ?.focus({ preventScroll: true });
    } else if (was.editing && !editing && document.activeElement === document.body) {
      root.current?.focus({ preventScroll: true });
    }
  }, [root, editing, asking]);
}
