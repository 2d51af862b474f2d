import { type ReactNode, useDeferredValue, useLayoutEffect } from 'react';
import { useDiffSkin } from './diff-skin';

interface RowGroupsProps<Row> {
  rows: readonly Row[];
  renderRow(row: Row): ReactNode;
  /** Called when all rows are in the page. */
  onComplete(): void;
}

const GROUP_SIZE = 100;
const ROW_HEIGHT = 20;

/**
 * Draws a long list without blocking: the first group comes at once and the rest in the background, and
 * the browser lays out only the groups near the viewport.
 */
export function RowGroups<Row>({ rows, renderRow, onComplete }: RowGroupsProps<Row>) {
  const { block } = useDiffSkin();
  const isComplete = useDeferredValue(true, rows.length <= GROUP_SIZE);
  useLayoutEffect(() => {
    if (isComplete) onComplete();
  });

  const starts = Array.from(
    { length: Math.ceil(rows.length / GROUP_SIZE) },
    (_, index) => index * GROUP_SIZE,
  );
  return starts.map((start) => {
    const group = rows.slice(start, start + GROUP_SIZE);
    const height = group.length * ROW_HEIGHT;
    return (
      <div
        key={start}
        className={`${block}__group`}
        style={{ minHeight: height, containIntrinsicHeight: `auto ${height}px` }}
        data-diff-group
      >
        {(isComplete || start === 0) && group.map(renderRow)}
      </div>
    );
  });
}
