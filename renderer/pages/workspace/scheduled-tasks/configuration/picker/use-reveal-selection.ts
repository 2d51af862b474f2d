import { parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { type RefObject, useEffect, useRef } from 'react';
import {
  type CompileDirectoryTree,
  type CompileTreeRow,
  flattenRows,
} from '../directories/compile-directory-tree';
import { pathPrefixes } from '../selection/path-prefixes';
import { selectionKey } from '../selection/selection-rules';
import { ROW_HEIGHT, type TreeHandle } from './selection-aware-tree';

interface RevealOptions {
  tree: CompileDirectoryTree;
  initial: readonly CompilePickerNode[];
  isPaused: boolean;
  /** The rows that the picker shows, which may be more than the tree's. */
  rows: readonly CompileTreeRow[];
  view: RefObject<TreeHandle | null>;
}

/**
 * Opens and pages the tree until the initial selection shows, and scrolls to its first item. Returns a function
 * that ends this, for when the user opens or closes a directory.
 */
export function useRevealSelection({
  tree,
  initial,
  isPaused,
  rows: topRows,
  view,
}: RevealOptions): () => void {
  const stage = useRef<'revealing' | 'scrolled' | 'stopped'>('revealing');

  // Each step changes the tree, which renders the picker and so runs the next step.
  useEffect(() => {
    const isReady = !isPaused && !tree.isFiltering && !tree.isLoading && tree.nodes.length > 0;
    if (!isReady || stage.current === 'stopped') return;
    const paths = initial.map(selectionKey).filter((path) => tree.sourceAccess?.canSelect(path) !== false);
    if (stage.current === 'revealing' && expandAncestors(tree, paths)) return;

    const rows = flattenRows(topRows);
    if (tree.isRetrying || rows.some((row) => row.isLoading)) return;
    const shown = new Set(rows.map((row) => row.key));
    const hidden = paths.flatMap(pathPrefixes).filter((path) => !shown.has(path));
    const parents = new Set(hidden.map(parentHalvetUri));
    const more = rows.find(({ action }) => action && !action.retry && parents.has(action.path))?.action;
    if (more) return tree.loadMore(more);

    // Scrolling comes last, because rows that arrive later would push the item out of view again.
    const [key] = paths;
    if (stage.current !== 'revealing' || !key || !shown.has(key) || !view.current) return;
    view.current.scrollTo({ key, offset: ROW_HEIGHT });
    stage.current = 'scrolled';
  });

  return () => {
    stage.current = 'stopped';
  };
}

/** Returns whether anything had to be opened. */
function expandAncestors(tree: CompileDirectoryTree, paths: string[]): boolean {
  const ancestors = paths.flatMap((path) => pathPrefixes(path).slice(0, -1));
  const closed = ancestors.filter((path) => !tree.expandedPaths.includes(path) && canOpen(tree, path));
  if (closed.length > 0) tree.expand([...new Set([...tree.expandedPaths, ...closed])]);
  return closed.length > 0;
}

/** Opening only what the tree shows avoids requests for directories that are gone or hidden. */
const canOpen = (tree: CompileDirectoryTree, path: string) =>
  flattenRows(tree.nodes).some((row) => row.key === path && !row.isLeaf);
