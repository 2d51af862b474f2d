import { isShallowEqual } from '@ui-base/state/use-shallow-stable';
import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { memo } from 'react';
import { TreeEntryRow } from './tree-entry-row';
import { TreeStateRow } from './tree-state-row';

export interface TreeRowGroupProps {
  rows: readonly TreeRow[];
  /** Absent for a group without a selected row, so that selecting renders two groups at most. */
  selectedIds?: ReadonlySet<string>;
  tabStopId?: string;
}

const ROW_HEIGHT = 28;

// Rows are built anew for every change of the tree, so they are compared by value.
const MemoisedEntryRow = memo(
  TreeEntryRow,
  (a, b) => a.selected === b.selected && a.isTabStop === b.isTabStop && isShallowEqual(a.row, b.row),
);

export const TreeRowGroup = memo(function TreeRowGroup({ rows, selectedIds, tabStopId }: TreeRowGroupProps) {
  return (
    <div className="kx-file-tree__group" style={{ containIntrinsicHeight: rows.length * ROW_HEIGHT }}>
      {rows.map((row) =>
        row.kind === 'entry' ? (
          <MemoisedEntryRow
            key={row.id}
            row={row}
            selected={selectedIds?.has(row.id) === true}
            isTabStop={row.id === tabStopId}
          />
        ) : (
          <TreeStateRow key={row.id} row={row} />
        ),
      )}
    </div>
  );
}, isSameGroup);

function isSameGroup(a: TreeRowGroupProps, b: TreeRowGroupProps): boolean {
  if (a.selectedIds !== b.selectedIds || a.tabStopId !== b.tabStopId) return false;
  if (a.rows === b.rows) return true;
  return a.rows.length === b.rows.length && a.rows.every((row, index) => isShallowEqual(row, b.rows[index]!));
}
