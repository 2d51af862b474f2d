import { consumeKey, isUnhandledEscape } from '@ui-base/controls/floating/escape-layers';

/** A file's keyboard commands. A key without one is left to the browser. */
export interface FileKeys {
  find?(): void;
  /** Returns false if there was no search to close. */
  closeFind?(): boolean;
  selectAll?(): void;
}

/** After a click anywhere in such an element, the keys belong to the file that it shows. */
const PLACE = '[data-file-keys], [role="dialog"]';
const FIELD = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

/** The files on the page, by their outermost element. */
const files = new Map<HTMLElement, FileKeys>();

/** Where the last click or focus was. */
let last = placeOf(document.activeElement);

window.addEventListener('pointerdown', noteUse, true);
window.addEventListener('focusin', noteUse, true);
window.addEventListener('keydown', handleKey, true);

/**
 * Offers the keys to the file in `root`: Ctrl+F, Ctrl+A and Escape, or Command on macOS. It gets them while
 * the last click or focus was in the file, or in the file browser or dialog around it. Returns a function
 * that withdraws the offer.
 */
export function offerFileKeys(root: HTMLElement, keys: FileKeys): () => void {
  files.set(root, keys);
  return () => {
    if (files.get(root) === keys) files.delete(root);
  };
}

function noteUse({ target }: Event): void {
  if (target instanceof Element) last = placeOf(target);
}

function placeOf(element: Element | null) {
  // Before the first click, any file may have the keys.
  if (!element || element === document.body) return undefined;
  return { file: [...files.keys()].find((root) => root.contains(element)), place: element.closest(PLACE) };
}

function handleKey(event: KeyboardEvent): void {
  const keys = currentKeys();
  if (!keys || event.isComposing) return;
  const isInField = event.target instanceof Element && event.target.closest(FIELD) !== null;
  if (isCommand(event, 'f') && keys.find) {
    consumeKey(event);
    keys.find();
  } else if (isCommand(event, 'a') && keys.selectAll && !isInField) {
    consumeKey(event);
    keys.selectAll();
  } else if (isUnhandledEscape(event) && keys.closeFind?.()) {
    consumeKey(event);
  }
}

function currentKeys(): FileKeys | undefined {
  // A closed dialog leaves the focus behind it.
  const use = last?.place?.isConnected === false ? placeOf(document.activeElement) : last;
  // A file that is loading behind another one is inert.
  const candidates = [...files].filter(([root]) => !root.closest('[inert]'));
  const found =
    candidates.find(([root]) => root === use?.file) ??
    candidates.find(([root]) => !use || use.place?.contains(root));
  return found?.[1];
}

function isCommand({ ctrlKey, metaKey, altKey, shiftKey, key }: KeyboardEvent, letter: string): boolean {
  return (ctrlKey || metaKey) && !altKey && !shiftKey && key.toLowerCase() === letter;
}
