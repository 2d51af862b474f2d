/*
 * Turns a flat list of glob matches into the rows of a tree, in depth-first order.
 * buildSearchTreeRows keeps one row per URI and a list of children per parent, then flattens them
 * from the root. visibleSearchRows takes that list together with the collapsed URIs and returns
 * copies, so the built rows can be filtered again after each toggle.
 */
import { isBelow } from '@shared/slash-paths';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { EntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { GlobMatch } from '@workspace-ui/server/search';

const RESTRICTIONS = new Map<unknown, string>([
  ['read', 'read-only'],
  ['denied', 'denied'],
  ['container', 'container'],
]);

/** Arranges glob matches as a tree. The directories above a match are shown, but can't be chosen. */
export function buildSearchTreeRows(matches: readonly GlobMatch[]): EntryRow[] {
  const rows = new Map<string, EntryRow>();
  const children = new Map<string, EntryRow[]>();

  // Makes the missing directories from the top down by calling itself for the parent: the segments
  // a, b, c yield rows of depth 0, 1 and 2. A directory matched later gets the row it already has,
  // so nothing is listed twice.
  const rowFor = (segments: string[]): EntryRow => {
    const uri = ROOT_URI + segments.join('/');
    const known = rows.get(uri);
    if (known) return known;
    const depth = segments.length - 1;
    const row: EntryRow = {
      kind: 'entry',
      id: uri,
      uri,
      name: segments[depth]!,
      depth,
      type: 'file',
      selectable: false,
    };
    const parent = depth > 0 ? rowFor(segments.slice(0, -1)) : undefined;
    if (parent) Object.assign(parent, { type: 'directory', hasChildren: true });
    const parentUri = parent?.uri ?? ROOT_URI;
    children.set(parentUri, [...(children.get(parentUri) ?? []), row]);
    rows.set(uri, row);
    return row;
  };

  for (const { uri, isDir, access } of matches) {
    if (!uri.startsWith(ROOT_URI)) continue;
    const segments = uri.slice(ROOT_URI.length).split('/').filter(Boolean);
    if (!segments.length || segments.some((segment) => segment.startsWith('.'))) continue;
    const row = rowFor(segments);
    if (isDir) row.type = 'directory';
    row.matched = true;
    row.access = RESTRICTIONS.get(access) ?? row.access;
    row.disabled ||= access === 'denied';
    // Undefined lifts the false that rowFor set, which stays on directories that merely lead to a
    // match.
    row.selectable = row.disabled || row.access === 'container' ? false : undefined;
  }

  const below = (uri: string): EntryRow[] =>
    (children.get(uri) ?? []).flatMap((row) => [row, ...below(row.uri)]);
  return below(ROOT_URI);
}

/** Directories are open unless the user has collapsed them. */
export function visibleSearchRows(rows: readonly EntryRow[], collapsed: readonly string[]): EntryRow[] {
  return rows
    .filter((row) => !collapsed.some((uri) => isBelow(row.uri, uri)))
    .map((row) =>
      row.hasChildren ? { ...row, expanded: !collapsed.includes(row.uri) } : { ...row, hasChildren: false },
    );
}
