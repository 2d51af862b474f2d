import type { KeyboardEvent } from 'react';

const LABEL = '.kx-directory-tree__label';

/** Up and Down move the focus between the rows; Right and Left expand and collapse the focused one. */
export function handleDirectoryTreeKey(event: KeyboardEvent<HTMLElement>): void {
  const row = (event.target as HTMLElement).closest('.kx-directory-tree__row');
  if (!row || !event.key.startsWith('Arrow') || event.target instanceof HTMLInputElement) return;
  event.preventDefault();

  if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
    const labels = [...event.currentTarget.querySelectorAll<HTMLElement>(LABEL)];
    const index = labels.findIndex((label) => row.contains(label));
    labels[index + (event.key === 'ArrowDown' ? 1 : -1)]?.focus();
  } else if (row.getAttribute('aria-expanded') === String(event.key === 'ArrowLeft')) {
    row.querySelector<HTMLElement>('.kx-directory-tree__toggle')?.click();
  }
}
