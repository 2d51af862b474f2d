import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';

export interface RowGroup {
  key: string;
  rows: TreeRow[];
}

export interface GroupedRows {
  groups: RowGroup[];
  /** The group and the position in the whole list, by row id. */
  places: ReadonlyMap<string, { group: RowGroup; index: number }>;
  maxDepth: number;
}

const AVERAGE_GROUP_SIZE = 64;

/**
 * Cuts the rows into groups that the browser can skip while they are off screen. Whether a row starts a group
 * depends on its id alone, so rows that are inserted or removed leave the other groups as they are.
 */
export function groupRows(rows: readonly TreeRow[]): GroupedRows {
  let group: RowGroup = { key: '', rows: [] };
  const groups = [group];
  const places = new Map<string, { group: RowGroup; index: number }>();
  let maxDepth = 0;
  rows.forEach((row, index) => {
    if (hash(row.id) % AVERAGE_GROUP_SIZE === 0) {
      group = { key: row.id, rows: [] };
      groups.push(group);
    }
    group.rows.push(row);
    places.set(row.id, { group, index });
    maxDepth = Math.max(maxDepth, row.depth);
  });
  return { groups, places, maxDepth };
}

/** FNV-1a with a final mix. Without it, ids that differ only in their last digits get similar values. */
function hash(text: string): number {
  let value = 0x811c9dc5;
  for (let i = 0; i < text.length; i++) value = Math.imul(value ^ text.charCodeAt(i), 0x01000193);
  value = Math.imul(value ^ (value >>> 16), 0x85ebca6b);
  value = Math.imul(value ^ (value >>> 13), 0xc2b2ae35);
  return (value ^ (value >>> 16)) >>> 0;
}
