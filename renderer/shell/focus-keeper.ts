/**
 * The file browser and the console restore their own focus, and wait for it to fall to the body to do so. It
 * is caught for them only when both are replaced.
 */
const SELF_RESTORING = '.kx-split';

/**
 * Catches the keyboard focus when its element is disabled or removed. The focus waits on the nearest
 * container, so that Tab goes on from there, and returns when the element can take it again.
 */
export function keepFocusIn(root: HTMLElement): void {
  /** The element that had the focus last, then its ancestors. */
  let chain: HTMLElement[] = [];
  let waitingOn: HTMLElement | undefined;

  root.addEventListener('focusin', (event) => {
    const target = event.target as HTMLElement;
    if (target === waitingOn) return;
    const path = event.composedPath().filter((node) => node instanceof HTMLElement);
    const watched = target.closest<HTMLElement>(SELF_RESTORING) ?? target;
    chain = path.slice(path.indexOf(watched), path.indexOf(root));
  });
  root.addEventListener('pointerdown', ({ target }) => {
    if (!chain[0]?.contains(target as Node)) chain = [];
  });

  const catchFocus = () => {
    const [last, ...containers] = chain;
    const { activeElement, body } = document;
    const isLost =
      activeElement === body || activeElement === waitingOn || activeElement?.matches(':disabled');
    if (!last || !isLost) return;
    if (canTakeFocus(last)) return last.focus({ preventScroll: true });
    const container = containers.find(canTakeFocus);
    // A whole screen was replaced, as at the end of the first run.
    if (!container) return root.querySelector<HTMLElement>('[aria-current="page"]')?.focus();
    waitingOn = container;
    if (!container.hasAttribute('tabindex')) makeFocusableOnce(container);
    container.focus({ preventScroll: true });
  };
  // After a frame, so that a component that moves the focus itself comes first.
  const observer = new MutationObserver(() => chain.length && requestAnimationFrame(catchFocus));
  observer.observe(root, { childList: true, subtree: true, attributeFilter: ['disabled', 'hidden'] });
}

/** A ref callback for an element of a modal or drawer, which lies outside the application's root. */
export function keepFocusInDialog(content: HTMLElement | null): void {
  const dialog = content?.closest<HTMLElement>('[role="dialog"]');
  if (dialog) keepFocusIn(dialog);
}

const canTakeFocus = (element: HTMLElement) => element.checkVisibility() && !element.matches(':disabled');

function makeFocusableOnce(container: HTMLElement): void {
  container.tabIndex = -1;
  container.dataset.holdsFocus = '';
  const undo = () => {
    container.removeAttribute('tabindex');
    delete container.dataset.holdsFocus;
  };
  container.addEventListener('blur', undo, { once: true });
}
