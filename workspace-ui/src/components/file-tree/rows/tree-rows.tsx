/*
 * Renders the flat row list as groups, so that long lists can be mounted in slices. The rows are
 * grouped first; the resulting places then serve the focus handling, the search for the groups
 * with the selection and tab stop, and the hover hint.
 */
import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { useMemo } from 'react';
import { TreeHoverHint } from '../hints/tree-hover-hint';
import { groupRows } from './group-rows';
import { indentStyle } from './row-indent';
import { TreeRowGroup } from './tree-row-group';
import { useMountedGroups } from './use-mounted-groups';
import { useRowFocus } from './use-row-focus';

export interface TreeRowsProps {
  rows: readonly TreeRow[];
  selectedIds: ReadonlySet<string>;
}

export function TreeRows({ rows, selectedIds }: TreeRowsProps) {
  const { groups, places, maxDepth } = useMemo(() => groupRows(rows), [rows]);
  // A Set iterates in insertion order, so this is the id added first, or undefined for an empty
  // selection.
  const [firstSelected] = selectedIds;
  const { listRef, tabStopId, onFocus, onBlur, onKeyDown } = useRowFocus(rows, places, firstSelected);
  // Selected ids without a row add undefined to this set, which matches no group.
  const selectedGroups = new Set([...selectedIds].map((id) => places.get(id)?.group));
  const tabStopGroup = places.get(tabStopId ?? '')?.group;
  const shownGroups = useMountedGroups(groups);

  // The container's indent is that of the deepest row; each row sets its own over it. In rowOf, an
  // unknown id leads to index -1 and so to undefined.
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a group of tree items is no fieldset */}
      <div
        ref={listRef}
        role="group"
        className="kx-file-tree__rows"
        style={indentStyle(maxDepth)}
        onFocus={onFocus}
        onBlur={onBlur}
        onKeyDown={onKeyDown}
      >
        {shownGroups.map(({ group, isMounted, isLeaving }) => (
          <TreeRowGroup
            key={group.key}
            rows={group.rows}
            isMounted={isMounted}
            isLeaving={isLeaving}
            selectedIds={selectedGroups.has(group) ? selectedIds : undefined}
            tabStopId={group === tabStopGroup ? tabStopId : undefined}
          />
        ))}
      </div>
      <TreeHoverHint listRef={listRef} rowOf={(id) => rows[places.get(id)?.index ?? -1]} />
    </>
  );
}
