import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { useEffect, useEffectEvent } from 'react';

/** Calls `save` on Cmd/Ctrl-S, also while the focus is beside the editor. Dialogs keep the key. */
export function useSaveShortcut(save: () => void): void {
  const isActive = useSurfaceActive();
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    const isInDialog = event.target instanceof Element && event.target.closest('[role="dialog"]');
    if (!isSaveShortcut(event) || isInDialog) return;
    // Otherwise the browser offers to save the page.
    event.preventDefault();
    save();
  });
  useEffect(() => {
    if (!isActive) return;
    const listener = (event: KeyboardEvent) => handleKey(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, [isActive]);
}

const isSaveShortcut = ({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent) =>
  key.toLowerCase() === 's' && (ctrlKey || metaKey) && !altKey && !shiftKey;
