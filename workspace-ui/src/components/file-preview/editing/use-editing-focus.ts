import type { ViewerHandle } from '@agent-ui/file-viewer/viewer-handle';
import { type RefObject, useEffect, useRef } from 'react';

/**
 * Returns the focus to the draft after a question or another interruption, and keeps it in the panel when the
 * editor closes.
 */
export function useEditingFocus(
  root: RefObject<HTMLElement | null>,
  editing: boolean,
  interrupted: boolean,
  getEditor: () => ViewerHandle | null,
): void {
  const last = useRef({ editing, interrupted });
  useEffect(() => {
    const was = last.current;
    last.current = { editing, interrupted };
    if (editing && was.editing && was.interrupted && !interrupted) {
      const textarea = root.current?.querySelector<HTMLElement>('.kx-file-preview__textarea');
      if (textarea) textarea.focus({ preventScroll: true });
      // Focused as an element, the editor may lose its cursor.
      else getEditor()?.focus?.();
    } else if (was.editing && !editing && document.activeElement === document.body) {
      root.current?.focus({ preventScroll: true });
    }
  }, [root, editing, interrupted, getEditor]);
}
