/*
 * Moves parts of the file tree into ZIP archives and back. Export writes a directory as an empty
 * entry whose path ends in a slash, and import reads the same mark, so empty directories survive
 * the round trip.
 */
import { zipSync } from 'fflate';
import { taken } from '../http/refusal';
import { childOf, nameOf } from '../tree/address';
import { isDirectory } from '../tree/tree';
import type { UserFiles } from '../tree/user-files';
import { unpack } from './archives';

export type OnConflict = 'fail' | 'overwrite' | 'skip';

/** Exports nodes as a ZIP archive, with paths relative to `above`. */
export function exportPack(files: UserFiles, addresses: string[], above: string): Uint8Array {
  const entries: Record<string, Uint8Array> = {};
  for (const { address, node } of addresses.flatMap((each) => [...files.readable(each)])) {
    // The prefix is cut by length without a comparison, so every address must lie below `above`.
    const path = address.slice(above.length).replace(/^\//, '');
    if (isDirectory(node)) entries[`${path}/`] = new Uint8Array();
    else entries[path] = node.content;
  }
  return zipSync(entries);
}

/** Imports an archive below a directory. Returns its first top-level entry. */
export function importPack(
  files: UserFiles,
  archive: Uint8Array,
  parent: string,
  onConflict: OnConflict = 'fail',
): string {
  const paths = Object.entries(unpack(archive));
  // `unpack` throws for an archive without entries, so `paths[0]` exists.
  const top = childOf(parent, paths[0]![0].split('/')[0]!);
  if (onConflict === 'fail' && files.tree.find(top)) throw taken(top);
  for (const [path, content] of paths) {
    const address = childOf(parent, path.replace(/\/$/, ''));
    // Decided for each entry, so new files are still added to a directory that exists.
    if (onConflict === 'skip' && files.tree.find(address)) continue;
    if (path.endsWith('/')) files.target(address, true);
    else files.write(address, content, `import ${nameOf(address)} from a pack`);
  }
  return top;
}
