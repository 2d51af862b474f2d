/*
 * Shows one archived memory change by handing it to the shared change view together with a
 * coloured tag for its operation. Labels and fold state pass through unchanged, so the caller
 * decides whether the diff can be opened.
 */
import type { Fold } from '@renderer/pages/activity/lanes/use-folds';
import { MemoryChange } from '@renderer/pages/activity/memories/memory-change';
import type { MemoryChangeItem } from '@shared/memories';
import { Tag } from 'antd';

const OPERATIONS = {
  add: { color: 'green', label: '新增' },
  update: { color: 'blue', label: '更新' },
  delete: { color: 'red', label: '删除' },
} as const;

interface ArchivedChangeProps {
  change: MemoryChangeItem;
  /** Labels of the button that toggles the diff. If omitted, there is no button. */
  detailLabels?: readonly [open: string, close: string];
  fold: Fold;
}

export function ArchivedChange({ change, detailLabels, fold }: ArchivedChangeProps) {
  // The lookup has no fallback: an operation without an entry in OPERATIONS would make this
  // destructuring throw.
  const { color, label } = OPERATIONS[change.op];
  return (
    <MemoryChange
      change={change}
      operation={<Tag color={color}>{label}</Tag>}
      detailLabels={detailLabels}
      fold={fold}
    />
  );
}
