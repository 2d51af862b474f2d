import { isEntryRow, isSelectableRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { orderRootSections } from '@workspace-ui/components/file-tree/root-order';
import type { ReferenceSource } from './reference-source';

export function shownRows({ rows, onQueryChange }: ReferenceSource, query: string): readonly TreeRow[] {
  if (!query) return orderRootSections(rows);
  if (onQueryChange) return rows;
  return rows.filter(
    (row) => isEntryRow(row) && `${row.name} ${row.uri}`.toLowerCase().includes(query.toLowerCase()),
  );
}

export function isExpandable(row: TreeRow): boolean {
  return isEntryRow(row) && row.type === 'directory' && row.hasChildren !== false;
}

/** Returns whether Enter can do anything with the row. */
export function isActionable(row: TreeRow, source: ReferenceSource): boolean {
  if (isEntryRow(row))
    return isSelectableRow(row) || Boolean(!row.disabled && source.onExpand && isExpandable(row));
  if (row.kind === 'load-more') return Boolean(source.onLoadMore) && !row.loading;
  return row.kind === 'error' && Boolean(source.onRetry);
}

/** Returns the row that is active before the user moves. In a search it is the first match, not its directory. */
export function defaultActiveRow(actionable: readonly TreeRow[], query: string): TreeRow | undefined {
  const candidates = query.trim() ? actionable.filter(isEntryRow).filter(isSelectableRow) : [];
  return candidates.find((row) => row.matched) ?? candidates[0] ?? actionable[0];
}
