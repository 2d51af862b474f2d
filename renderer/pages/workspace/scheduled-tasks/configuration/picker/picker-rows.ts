/*
 * Turns the directory tree into the rows that the picker lists, and decides which rows can be
 * chosen. In the sources and team standards modes, chosen items that no row stands for can be
 * appended, so that they can still be seen and unticked; the other modes take the tree's rows as
 * they are. Rows that need a change are copied, and the tree itself stays untouched.
 */
import { isAtOrBelow, isBelow } from '@shared/slash-paths';
import {
  canonicalHalvetUri,
  isHomeAliasUri,
  isSystemScopeUri,
  ROOT_URI,
  USERS_URI,
} from '@ui-base/resource-uri/halvet-uri';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import {
  type CompileDirectoryTree,
  type CompileTreeRow,
  entryRow,
  flattenRows,
  rowPath,
} from '../directories/compile-directory-tree';
import { type CompilePickerMode, isDirectoryKind } from '../selection/compile-picker-node';
import {
  collapseNestedSources,
  isAcceptableSelection,
  isTeamStandardsPath,
  normalizeSelection,
  selectionKey,
} from '../selection/selection-rules';

type Items = readonly CompilePickerNode[];
type Rows = readonly CompileTreeRow[];

interface PickerContent {
  mode: CompilePickerMode;
  tree: CompileDirectoryTree;
  initial: Items;
  working: Items;
  preserveUnverifiedSources: boolean;
}

/** Returns the tree's rows for a mode, followed by chosen items that the tree can't show. */
export function buildPickerNodes(content: PickerContent): Rows {
  const { mode, tree, working } = content;
  if (mode === 'teamStandards') {
    const rows = tree.isFiltering ? attachSelectedEntries(tree.nodes, working) : tree.nodes;
    // Collapsing first leaves out items that lie in another chosen one: with a directory and a
    // file in it both chosen, only the directory can get an extra row. The filter runs last so
    // that it covers the added rows too.
    return withExtraRows(rows, normalizeSelection(mode, collapseNestedSources(working))).filter(
      isTeamStandardsRoot,
    );
  }
  if (mode !== 'sources') return tree.nodes;
  // While filtering, no extra rows are added, because they needn't match the query.
  return withoutSystemNodes(withExtraRows(tree.nodes, tree.isFiltering ? [] : unlistedSources(content)));
}

export function isChoosable(
  mode: CompilePickerMode,
  { node, disabled, selectable }: CompileTreeRow,
): boolean {
  // A row without a node, such as a hit of unknown kind, is refused here. Skills must also be
  // files, and only the sources mode looks at `selectable`. Being covered by a chosen directory
  // plays no part here; the tree locks such rows itself.
  if (!node || disabled || node.barrier || !isAcceptableSelection(mode, node)) return false;
  if (mode === 'skill') return !isDirectoryKind(node);
  return mode !== 'sources' || selectable;
}

function unlistedSources({ tree, initial, working, preserveUnverifiedSources }: PickerContent): Items {
  // The comparison with false matters: without `sourceAccess` the result is undefined, which
  // doesn't count as forbidden.
  const isForbidden = ({ canonicalPath }: CompilePickerNode) =>
    tree.sourceAccess?.canSelect(canonicalPath) === false;
  const isUnavailable = (item: CompilePickerNode) =>
    isForbidden(item) || tree.isMissingPath(item.canonicalPath);
  // Only the current user is listed, so another user's directory could never be unticked in the tree.
  // The current user's "~" has been resolved by now.
  const isOfAnotherUser = (item: CompilePickerNode) =>
    isHomeAliasUri(selectionKey(item)) ||
    (isBelow(selectionKey(item), USERS_URI) && !isAtOrBelow(selectionKey(item), tree.userRoot));

  // With `preserveUnverifiedSources`, initial sources stay listed even if they are forbidden or
  // missing. The second group is different: a forbidden item is dropped from it. After a tree
  // error that group holds the whole working selection, since the tree may be unable to show any
  // of it.
  const kept = preserveUnverifiedSources ? initial.filter(isUnavailable) : [];
  const unverified = [...initial.filter(isOfAnotherUser), ...(tree.error ? working : [])];
  return normalizeSelection('sources', [...kept, ...unverified.filter((item) => !isForbidden(item))]);
}

function withExtraRows(rows: Rows, items: Items): Rows {
  const shown = new Set(flattenRows(rows).map((row) => canonicalHalvetUri(rowPath(row))));
  // With the rows a and a/b and the items a/b and c, only c is appended. It becomes a leaf titled
  // with its path, because no parent row shows where it lies.
  const extra = items.filter((item) => !shown.has(selectionKey(item)));
  return [...rows, ...extra.map((item) => ({ ...entryRow(item), title: item.path, isLeaf: true }))];
}

/** A chosen item tells the kind of a search hit that has none. */
function attachSelectedEntries(rows: Rows, selected: Items): CompileTreeRow[] {
  return rows.map((row) => {
    const children = row.children && attachSelectedEntries(row.children, selected);
    // Only rows that lack a node are looked up. A match makes the row selectable, so an item
    // chosen earlier can be unticked from the search results.
    const node = row.node ? undefined : selected.find((item) => item.canonicalPath === row.key);
    return node ? { ...row, children, node, selectable: true } : { ...row, children };
  });
}

function isTeamStandardsRoot(row: CompileTreeRow): boolean {
  // A row with an action is judged by the path that the action loads, so a row for loading more
  // stays together with its directory.
  const path = row.action?.path ?? rowPath(row);
  return path === ROOT_URI || isTeamStandardsPath(path);
}

function withoutSystemNodes(rows: Rows): CompileTreeRow[] {
  return rows
    .filter((row) => !isSystemScopeUri(rowPath(row)))
    .map((row) => ({ ...row, children: row.children && withoutSystemNodes(row.children) }));
}
