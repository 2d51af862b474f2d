import type { ClipboardEvent } from 'react';

/** Copies the selection with code, formulas and diagrams as their source, and without headers or line numbers. */
export function enhancedCopyHandler(event: ClipboardEvent): void {
  const selection = document.getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return;
  const range = selection.getRangeAt(0);
  const copy = document.createElement('div');
  copy.append(range.cloneContents());
  for (const element of copy.querySelectorAll('[data-copy-skip]')) element.remove();
  for (const element of copy.querySelectorAll('[data-copy-text]')) {
    // Code already consists of its source, and of only the selected part of it.
    if (!element.matches('pre, code')) element.textContent = element.getAttribute('data-copy-text');
  }
  const html = copy.innerHTML;
  for (const lineBreak of copy.querySelectorAll('br')) {
    // The converter already puts a line feed behind each markdown line break.
    lineBreak.replaceWith(lineBreak.nextSibling?.nodeValue?.startsWith('\n') ? '' : '\n');
  }
  for (const cell of copy.querySelectorAll(':is(td, th) + :is(td, th)')) cell.before('\t');
  for (const rows of copy.querySelectorAll('tr + tr, thead + tbody')) rows.before('\n');
  event.preventDefault();
  event.clipboardData.setData('text/plain', copy.textContent);
  event.clipboardData.setData('text/html', html);
}
