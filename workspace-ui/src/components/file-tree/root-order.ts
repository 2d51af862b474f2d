/*
 * Puts the top-level directories in a fixed order by namespace. The flat list is cut into sections
 * at the rows of depth 0, so that a directory moves together with its descendants, and only the
 * sections that get a rank from rankOf are sorted.
 */
import { uriSegments } from '@ui-base/resource-uri/tree-uri';
import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';

const NAMESPACE_ORDER = [/^users?$/, /^sessions?$/, /^agents?$/, /^resources?$/];

/** Sorts the top-level directories, each with the rows below it. Files and state rows keep their places. */
export function orderRootSections(rows: readonly TreeRow[]): readonly TreeRow[] {
  const sections: TreeRow[][] = [];
  for (const row of rows) {
    if (row.depth === 0 || sections.length === 0) sections.push([]);
    sections.at(-1)!.push(row);
  }
  const ranked = sections.filter((section) => rankOf(section) !== undefined);
  if (ranked.length < 2) return rows;
  ranked.sort((a, b) => rankOf(a)! - rankOf(b)!);
  // Sections `resources`, a file, `user` become `user`, the file, `resources`: sorted sections
  // fill the ranked slots in turn.
  return sections.flatMap((section) => (rankOf(section) === undefined ? section : ranked.shift()!));
}

function rankOf([first]: TreeRow[]): number | undefined {
  if (first?.kind !== 'entry' || first.depth !== 0 || first.type !== 'directory') return undefined;
  const namespace = uriSegments(first.uri)[0] ?? '';
  const rank = NAMESPACE_ORDER.findIndex((pattern) => pattern.test(namespace));
  // Unknown namespaces share the last rank, and the stable sort keeps their order.
  return rank < 0 ? NAMESPACE_ORDER.length : rank;
}
