/*
 * Decides which of several viewers on the page answers a search key. Each enabled and visible
 * viewer registers its root in a shared set and listens on the window, so every one of them sees
 * each key press. The shared `activeRoot` then picks the one that acts.
 */
import { consumeKey, isUnhandledEscape } from '@ui-base/controls/floating/escape-layers';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { type RefObject, useEffect, useEffectEvent } from 'react';

interface SearchKeysOptions {
  rootRef: RefObject<HTMLElement | null>;
  enabled: boolean;
  isOpen: boolean;
  open(): void;
  close(): void;
}

/** The roots of all viewers that can search, and the one that was last clicked or focused. */
const searchableRoots = new Set<HTMLElement>();
/**
 * Undefined until a registered root is used, and again once that root is withdrawn.
 */
let activeRoot: HTMLElement | undefined;

/** Control+F opens the search of one viewer in the window, and Escape closes it. */
export function useSearchKeys({ rootRef, enabled, isOpen, open, close }: SearchKeysOptions): void {
  const isVisible = useSurfaceActive();

  const handleKey = useEffectEvent((event: KeyboardEvent, root: HTMLElement) => {
    // A set keeps insertion order, so before any click or focus the viewer that registered first
    // answers the find key.
    const [firstRoot] = searchableRoots;
    if (isFindKey(event) && (activeRoot ?? firstRoot) === root) {
      consumeKey(event);
      open();
    } else if (isOpen && isUnhandledEscape(event) && !event.isComposing && (activeRoot ?? root) === root) {
      consumeKey(event);
      close();
    }
  });

  useEffect(() => {
    const root = rootRef.current;
    if (!root || !enabled || !isVisible) return;
    // One signal removes all three listeners in the cleanup.
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    const activate = () => {
      activeRoot = root;
    };
    searchableRoots.add(root);
    root.addEventListener('pointerdown', activate, options);
    root.addEventListener('focusin', activate, options);
    window.addEventListener('keydown', (event) => handleKey(event, root), options);
    return () => {
      listening.abort();
      searchableRoots.delete(root);
      // Another viewer may have become active meanwhile, and its claim must stay.
      if (activeRoot === root) activeRoot = undefined;
    };
  }, [rootRef, enabled, isVisible]);
}

/**
 * Accepts Command as well as Control. Lower-casing the key lets the shortcut work with Caps Lock
 * on.
 */
function isFindKey(event: KeyboardEvent): boolean {
  return (
    (event.ctrlKey || event.metaKey) && !event.altKey && !event.shiftKey && event.key.toLowerCase() === 'f'
  );
}
