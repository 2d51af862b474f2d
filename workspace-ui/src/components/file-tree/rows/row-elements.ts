/**
 * Holds the selectors for the parts of a row, and the lookups from a row id to its element and
 * back.
 */
export const ENTRY_ROW = '.kx-file-tree__row';
export const ANY_ROW = '[data-file-tree-row-id]';
export const TRAILING_CELL = '.kx-file-tree__trailing';
/** The rows of a closed folder stay in the page for a moment. */
export const LEAVING_GROUP = '.kx-file-tree__group[hidden]';

export function findRowElement(tree: Element | null, id: string): HTMLElement | undefined {
  // A raw quote or newline would end the selector's string early, so both are escaped, as is the
  // backslash.
  const quoted = id.replace(/["\\]/g, '\\$&').replace(/\n/g, '\\a ');
  const found = tree?.querySelectorAll<HTMLElement>(`[data-file-tree-row-id="${quoted}"]`) ?? [];
  return [...found].find((row) => !row.closest(LEAVING_GROUP));
}

export function rowIdAt(target: EventTarget | null): string | undefined {
  return target instanceof Element ? target.closest<HTMLElement>(ANY_ROW)?.dataset.fileTreeRowId : undefined;
}
