import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import { isEntryRow, type TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { FileTreeHandle } from '@workspace-ui/components/file-tree/file-tree-props';
import { type RefObject, useEffect, useState } from 'react';
import type { ContextPickerContentProps } from './context-picker-props';

// The dialog's opening animation has ended by then.
const SCROLL_DELAY_MS = 300;

/** Opens the tree step by step until the initial selection is visible. Returns a function that stops it for good. */
export function usePickerReveal(
  props: ContextPickerContentProps,
  tree: RefObject<FileTreeHandle | null>,
): () => void {
  const {
    rows,
    operations,
    query = '',
    loading,
    isReady = true,
    disabled,
    confirming,
    autoReveal = true,
  } = props;
  const [reveal] = useState(() => {
    const directory = props.value.length ? undefined : props.revealUri;
    const targets = (directory ? [directory] : props.value.map(({ uri }) => uri)).map(trimResourceUri);
    return {
      targets,
      opensTarget: directory !== undefined,
      steps: new Set<string>(),
      isOver: !targets.length,
    };
  });
  const isPaused = !autoReveal || query.trim() !== '' || loading || !isReady || disabled || confirming;

  useEffect(() => {
    if (isPaused || reveal.isOver) return;
    const step = nextStep(rows, reveal.targets, reveal.opensTarget);
    if (step) {
      // A step that left the rows as they were has failed, and would fail again.
      const key = JSON.stringify([step.id, rows.map((row) => [row.id, isEntryRow(row) && row.expanded])]);
      // A page may hold only entries that the picker hides. A page that fails leaves an error row instead.
      if (step.kind === 'load-more' && step.loading) {
        reveal.steps.delete(key);
        return;
      }
      if (reveal.steps.has(key)) return;
      reveal.steps.add(key);
      const run = async () =>
        isEntryRow(step) ? operations?.toggleExpand?.(step) : operations?.loadMore?.(step);
      run().catch(() => {});
      return;
    }
    const target = rows.find((row) => isTarget(row, reveal.targets));
    const timer = setTimeout(() => {
      if (target && !reveal.isOver) reveal.isOver = tree.current?.scrollToRow(target.id) ?? false;
    }, SCROLL_DELAY_MS);
    return () => clearTimeout(timer);
  }, [isPaused, reveal, rows, operations, tree]);

  return () => {
    reveal.isOver = true;
  };
}

const isTarget = (row: TreeRow, targets: string[]) =>
  isEntryRow(row) && targets.includes(trimResourceUri(row.uri));

/** Returns the directory to expand next, else the load-more row to press. */
function nextStep(rows: readonly TreeRow[], targets: string[], opensTarget: boolean): TreeRow | undefined {
  const leadsToTarget = (uri: string) =>
    targets.some(
      (target) => isSameOrDescendant(target, uri) && (opensTarget || target !== trimResourceUri(uri)),
    );
  const closed = rows
    .filter(isEntryRow)
    .find(
      (row) =>
        !row.expanded && row.hasChildren !== false && !row.disabled && !row.busy && leadsToTarget(row.uri),
    );
  if (closed || rows.filter((row) => isTarget(row, targets)).length >= targets.length) return closed;
  return rows.find(
    (row) => row.kind === 'load-more' && (row.depth === 0 || leadsToTarget(row.parentId ?? '')),
  );
}
