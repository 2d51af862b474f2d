import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import { SKILL_FILE_NAME, targetUriProblem } from '@workspace-ui/compile/uri-rules';
import { isEntryRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';

export type PickerMode = 'source' | 'target' | 'skill';

/** Keeps the rows that a mode shows, and marks those that it doesn't accept. */
export function pickerRowsForMode(rows: readonly TreeRow[], mode: PickerMode): TreeRow[] {
  return rows.flatMap((row): TreeRow[] => {
    if (mode !== 'skill' && isSystemScopeUri(isEntryRow(row) ? row.uri : (row.parentId ?? ''))) return [];
    if (!isEntryRow(row)) return [row];
    if (row.type === 'file') return mode === 'skill' && row.name === SKILL_FILE_NAME ? [row] : [];
    const isRefused = mode === 'skill' || (mode === 'target' && targetUriProblem(row.uri));
    return [isRefused ? { ...row, selectable: false } : row];
  });
}
