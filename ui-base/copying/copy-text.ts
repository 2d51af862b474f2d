/** Rejects if the text didn't reach the clipboard. */
export async function copyText(text: string): Promise<void> {
  // Browsers leave `navigator.clipboard` undefined on insecure pages. If the API itself refuses,
  // the promise rejects and the fallback isn't tried.
  if (navigator.clipboard?.writeText) await navigator.clipboard.writeText(text);
  else copyWithTextArea(text);
}

/** The fallback for pages without the Clipboard API. Preserves focus and selection. */
export function copyWithTextArea(text: string): void {
  const focused = document.activeElement;
  const selection = document.getSelection();
  // Clones keep the old boundaries, whatever happens to the live selection in the meantime.
  const ranges = Array.from({ length: selection?.rangeCount ?? 0 }, (_, i) =>
    selection!.getRangeAt(i).cloneRange(),
  );
  const area = document.createElement('textarea');
  area.value = text;
  area.readOnly = true;
  Object.assign(area.style, { position: 'fixed', top: '0', left: '0', opacity: '0' });
  document.body.append(area);
  try {
    area.focus({ preventScroll: true });
    area.select();
    if (!document.execCommand('copy')) throw new Error('Copy command failed');
  } finally {
    area.remove();
    // The focus returns before the ranges do, since focusing an element can itself change the
    // selection.
    if (focused instanceof HTMLElement) focused.focus({ preventScroll: true });
    selection?.removeAllRanges();
    for (const range of ranges) selection?.addRange(range);
  }
}
