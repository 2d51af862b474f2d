import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { type RefObject, useEffect, useEffectEvent } from 'react';

type BrowserRoot = RefObject<HTMLElement | null>;

/** The browsers on the page, in the order in which they appeared. */
const browsers = new Set<BrowserRoot>();
let lastUsed: BrowserRoot | undefined;

const TAKES_OWN_KEYS =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [role="dialog"]';

/** Calls `toggle` on Cmd/Ctrl-K. With several browsers on a page, only the one that was used last reacts. */
export function useSearchShortcut(rootRef: BrowserRoot, toggle: () => void) {
  const isActive = useSurfaceActive();
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    if (!isSearchShortcut(event) || shortcutOwner() !== rootRef) return;
    event.preventDefault();
    toggle();
  });

  useEffect(() => {
    if (!isActive) return;
    const listener = (event: KeyboardEvent) => handleKey(event);
    browsers.add(rootRef);
    document.addEventListener('keydown', listener);
    return () => {
      document.removeEventListener('keydown', listener);
      browsers.delete(rootRef);
      if (lastUsed === rootRef) lastUsed = undefined;
    };
  }, [rootRef, isActive]);

  /** To be called when the user points at this browser or focuses something in it. */
  return function markUsed(): void {
    lastUsed = rootRef;
  };
}

function isSearchShortcut(event: KeyboardEvent): boolean {
  const { target, key, metaKey, ctrlKey, altKey, shiftKey } = event;
  if (event.defaultPrevented || event.isComposing || event.repeat || altKey || shiftKey) return false;
  if (!(metaKey || ctrlKey) || key.toLowerCase() !== 'k') return false;
  if (!(target instanceof Element)) return true;
  return !target.closest(TAKES_OWN_KEYS) || target.closest('.kx-file-browser-search') !== null;
}

function shortcutOwner(): BrowserRoot | undefined {
  const mounted = [...browsers];
  return lastUsed ?? mounted.find((root) => root.current?.contains(document.activeElement)) ?? mounted[0];
}
