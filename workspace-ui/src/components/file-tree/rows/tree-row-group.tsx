import { useHasBeenNear } from '@ui-base/state/use-has-been-near';
import { isShallowEqual } from '@ui-base/state/use-shallow-stable';
import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { memo, useRef } from 'react';
import { TreeEntryRow } from './tree-entry-row';
import { TreeStateRow } from './tree-state-row';

interface GroupRowsProps {
  rows: readonly TreeRow[];
  /** Absent for a group without a selected row, so that selecting renders two groups at most. */
  selectedIds?: ReadonlySet<string>;
  tabStopId?: string;
}

export interface TreeRowGroupProps extends GroupRowsProps {
  /** False leaves the rows out until they come near the view. */
  isMounted: boolean;
  isLeaving: boolean;
}

const ROW_HEIGHT = 28;

// Rows are built anew for every change of the tree, so they are compared by value.
const MemoisedEntryRow = memo(
  TreeEntryRow,
  (a, b) => a.selected === b.selected && a.isTabStop === b.isTabStop && isShallowEqual(a.row, b.row),
);

export function TreeRowGroup({ rows, isMounted, isLeaving, selectedIds, tabStopId }: TreeRowGroupProps) {
  const elementRef = useRef<HTMLDivElement>(null);
  const isNear = useHasBeenNear(elementRef);
  const hasRows = isMounted || isNear || selectedIds !== undefined || tabStopId !== undefined;
  const height = rows.length * ROW_HEIGHT;
  return (
    <div
      ref={elementRef}
      className="kx-file-tree__group"
      style={{ containIntrinsicHeight: height, minHeight: hasRows ? undefined : height }}
      hidden={isLeaving}
    >
      {hasRows && <GroupRows rows={rows} selectedIds={selectedIds} tabStopId={tabStopId} />}
    </div>
  );
}

const GroupRows = memo(
  ({ rows, selectedIds, tabStopId }: GroupRowsProps) =>
    rows.map((row) =>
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
    ),
  isSameGroup,
);

function isSameGroup(a: GroupRowsProps, b: GroupRowsProps): boolean {
  if (a.selectedIds !== b.selectedIds || a.tabStopId !== b.tabStopId) return false;
  if (a.rows === b.rows) return true;
  return a.rows.length === b.rows.length && a.rows.every((row, index) => isShallowEqual(row, b.rows[index]!));
}
