/*
 * Turns flat search hits into nested rows for the picker. Kinds are settled first, then the
 * directories above the hits are added to the listed entries, and last both are joined into a
 * tree. The two async steps prefer what listings have already shown and ask the server, through
 * one shared helper, only about the rest. The last step reads nothing, so an ancestor that its map
 * lacks becomes a row made from the path alone.
 */
import { forEachConcurrently } from '@shared/for-each-concurrently';
import { canonicalHalvetUri, parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { CompileDirectoryItem, CompilePickerNode } from '@workspace-ui/server/compile-records';
import { isSummaryFile } from '@workspace-ui/server/path-rules';
import type { CompilationSource } from '../../model/compile-data-source';
import { pathSelection, withPath } from '../selection/compile-picker-node';
import { pathPrefixes } from '../selection/path-prefixes';
import { type CompileTreeRow, entryRow } from './compile-directory-tree';

const PARALLEL_READS = 4;

/** The entries that listings have shown, by canonical path. */
export type ListedEntries = ReadonlyMap<string, CompilePickerNode>;

/** Adds the kind to each hit. A hit whose kind can't be told stays in the result without one. */
export async function completeSearchHits(
  hits: readonly CompileDirectoryItem[],
  listed: ListedEntries,
  fileInfo: CompilationSource['fileInfo'],
  signal: AbortSignal,
): Promise<CompileDirectoryItem[]> {
  const completed: CompileDirectoryItem[] = [];
  for (const hit of hits) {
    const path = canonicalHalvetUri(hit.canonicalPath);
    // Summary files are dropped before any read, so they cost no request.
    if (isSummaryFile(path)) continue;
    // A listed entry wins over the hit, even over one that has its own kind.
    const entry = listed.get(path) ?? (hit.kind ? hit : undefined);
    // These reads run one after another. If nothing can be read, the spread adds nothing and the
    // hit goes on without a kind.
    completed.push(entry ?? { ...hit, ...(await readEntry(path, fileInfo, signal)) });
  }
  return completed;
}

/** Adds the hits' ancestors that no listing has shown, as far as the server tells about them. */
export async function withAncestors(
  hits: readonly CompileDirectoryItem[],
  listed: ListedEntries,
  fileInfo: CompilationSource['fileInfo'],
  signal: AbortSignal,
): Promise<ListedEntries> {
  const entries = new Map(listed);
  // The last prefix is the hit itself, so it is cut off. The set makes shared ancestors count
  // once: hits x/a/b and x/a/c lead to x and x/a, two reads and not four.
  const ancestors = new Set(hits.flatMap((hit) => pathPrefixes(hit.canonicalPath).slice(0, -1)));
  await forEachConcurrently(ancestors, PARALLEL_READS, async (path) => {
    if (listed.has(path)) return;
    const { barrier } = await readEntry(path, fileInfo, signal);
    // The kind comes from the path alone and only the barrier from the read, so a failed read
    // still leaves an entry.
    entries.set(path, { ...pathSelection(path), barrier });
  });
  return entries;
}

/** Hangs the hits under their ancestors, which are made up where no listing has shown them. */
export function buildSearchRows(
  hits: readonly CompileDirectoryItem[],
  listed: ListedEntries,
): CompileTreeRow[] {
  const rows = new Map<string, CompileTreeRow>();
  for (const hit of hits) {
    const ancestors = pathPrefixes(hit.canonicalPath);
    const path = ancestors.pop();
    // A hit below something that was listed as a file can't be placed in the tree, so it is
    // skipped.
    if (!path || ancestors.some((ancestor) => listed.get(ancestor)?.kind === 'file')) continue;
    for (const ancestor of ancestors) {
      // A path may already have a bare row from a hit of unknown kind. Once it proves to be an
      // ancestor, a row with a node takes its place.
      if (!rows.get(ancestor)?.node)
        rows.set(ancestor, entryRow(listed.get(ancestor) ?? pathSelection(ancestor)));
    }
    const node = listed.get(path) ?? (hit.kind && withPath({ ...hit, kind: hit.kind }, path));
    // A known node replaces the row that the path got as an ancestor, but a bare row never does.
    if (node) rows.set(path, entryRow(node));
    else if (!rows.has(path)) rows.set(path, { key: path, title: hit.name, isLeaf: true, selectable: false });
  }

  const topLevel: CompileTreeRow[] = [];
  // Parents are linked only now, because rows may be replaced in the loop above and children hung
  // on a replaced row would be lost.
  for (const [path, row] of rows) {
    const parent = rows.get(parentHalvetUri(path) ?? '');
    if (parent) parent.children = [...(parent.children ?? []), row];
    else topLevel.push(row);
  }
  return topLevel;
}

async function readEntry(
  path: string,
  fileInfo: CompilationSource['fileInfo'],
  signal: AbortSignal,
): Promise<Partial<CompilePickerNode>> {
  const info = await fileInfo?.(path, signal, { statOnly: true }).catch(() => undefined);
  // The catch above swallows an abort like any other failure, so it is raised again here.
  // Otherwise a cancelled search would go on with empty answers.
  signal.throwIfAborted();
  // An answer about another path, or one that doesn't say whether it is a directory, counts as no
  // answer.
  if (typeof info?.isDirectory !== 'boolean' || canonicalHalvetUri(info.uri) !== path) return {};
  return { kind: info.isDirectory ? 'directory' : 'file', barrier: info.barrier };
}
