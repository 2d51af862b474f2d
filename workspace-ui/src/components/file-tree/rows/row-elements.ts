export const ENTRY_ROW = '.kx-file-tree__row';
export const ANY_ROW = '[data-file-tree-row-id]';
export const TRAILING_CELL = '.kx-file-tree__trailing';

export function findRowElement(tree: Element | null, id: string): HTMLElement | undefined {
  const quoted = id.replace(/["\\]/g, '\\$&').replace(/\n/g, '\\a ');
  return tree?.querySelector<HTMLElement>(`[data-file-tree-row-id="${quoted}"]`) ?? undefined;
}

export function rowIdAt(target: EventTarget | null): string | undefined {
  return target instanceof Element ? target.closest<HTMLElement>(ANY_ROW)?.dataset.fileTreeRowId : undefined;
}
