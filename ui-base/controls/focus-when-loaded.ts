/** Not every container has such a field, and a late one must not take the focus. */
const MAX_WAIT_MS = 5000;

/**
 * Moves the focus to a text field inside a focusable container. While that field is still loading, the focus waits
 * on the container, and what is typed there goes into the field later. The user can move the focus elsewhere.
 */
export function focusWhenLoaded(container: HTMLElement, findField: () => HTMLElement | undefined): void {
  const enterField = () => {
    const field = findField();
    field?.focus({ preventScroll: true });
    return field !== undefined;
  };
  container.focus({ preventScroll: true });
  if (document.activeElement !== container || enterField()) return;

  const waiting = new AbortController();
  const signal = AbortSignal.any([waiting.signal, AbortSignal.timeout(MAX_WAIT_MS)]);
  let typed = '';
  const keepCharacter = (event: KeyboardEvent) => {
    const isShortcut = event.ctrlKey || event.metaKey || event.altKey;
    if (event.target !== container || event.key.length !== 1 || isShortcut) return;
    event.preventDefault();
    typed += event.key;
  };
  const observer = new MutationObserver(() => {
    // The field sees this as typing, so its owner's state follows.
    if (enterField() && typed) document.execCommand('insertText', false, typed);
  });
  observer.observe(container, {
    childList: true,
    subtree: true,
    attributeFilter: ['contenteditable', 'disabled', 'hidden'],
  });
  signal.addEventListener('abort', () => observer.disconnect());
  container.addEventListener('keydown', keepCharacter, { signal });
  container.addEventListener('blur', () => waiting.abort(), { signal });
}
