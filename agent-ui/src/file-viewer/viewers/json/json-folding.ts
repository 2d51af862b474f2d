import type { JsonRow } from './json-rows';

/** The user's choices by opening row: true is folded. Other rows fold by their depth. */
export type Folds = ReadonlyMap<number, boolean>;

export const NO_FOLDS: Folds = new Map();

export function isFolded(row: JsonRow, folds: Folds, expandDepth: number): boolean {
  return row.role === 'open' && (folds.get(row.id) ?? row.depth >= expandDepth);
}

export function visibleRows(rows: readonly JsonRow[], folds: Folds, expandDepth: number): JsonRow[] {
  const visible: JsonRow[] = [];
  for (let row = rows[0]; row; row = rows[isFolded(row, folds, expandDepth) ? row.childEnd : row.id + 1]) {
    visible.push(row);
  }
  return visible;
}

/** Folding a container also folds those inside it, so that it reopens one level at a time. */
export function toggleFold(rows: readonly JsonRow[], row: JsonRow, folds: Folds, expandDepth: number): Folds {
  const next = new Map(folds);
  if (isFolded(row, folds, expandDepth)) return next.set(row.id, false);
  for (const { id, role } of rows.slice(row.id, row.childEnd)) {
    if (role === 'open') next.set(id, true);
  }
  return next;
}

export function unfoldAncestors(rows: readonly JsonRow[], id: number, folds: Folds): Folds {
  const next = new Map(folds);
  for (let row = rows[rows[id]?.parent ?? -1]; row; row = rows[row.parent]) next.set(row.id, false);
  return next;
}
