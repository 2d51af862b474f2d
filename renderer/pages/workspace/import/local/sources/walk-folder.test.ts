/*
 * Tests what `walkDroppedEntry` does with unreadable entries, using hand-made entries in place of
 * the browser's. Below the dropped folder a failure is recorded and the walk goes on; at the root,
 * or after an abort, it rejects the whole walk.
 */
import { expect, test } from 'vitest';
import { walkDroppedEntry } from './walk-folder';

const unreadable = new Error('unreadable');

/** An entry that was dropped on the page. If `fails` is set, a folder fails after it has listed its children. */
function entry(name: string, children?: FileSystemEntry[], fails = false): FileSystemEntry {
  // The empty batch ends a listing. Reading uses the batches up, so an entry can be walked once.
  const batches = children?.length ? [children, []] : [[]];
  return {
    name,
    isFile: !children,
    file: (resolve: (file: File) => void, reject: (error: Error) => void) =>
      name === 'vanished' ? reject(unreadable) : resolve(new File([], name)),
    createReader: () => ({
      // One batch left means the children have been handed out, or there were none. `broken`
      // therefore yields `b.md` before it fails, while `closed` fails on its first call.
      readEntries: (resolve: (batch: FileSystemEntry[]) => void, reject: (error: Error) => void) =>
        fails && batches.length === 1 ? reject(unreadable) : resolve(batches.shift()!),
    }),
  } as unknown as FileSystemEntry;
}

test('what cannot be read below a dropped folder is named, and the rest is kept', async () => {
  const folder = entry('p', [
    entry('a.md'),
    entry('vanished'),
    entry('closed', [], true),
    entry('broken', [entry('b.md')], true),
    entry('empty', []),
  ]);
  const { files, ...result } = await walkDroppedEntry(folder, 10, new AbortController().signal);
  expect(files.map(({ relativePath }) => relativePath)).toEqual(['p/a.md', 'p/broken/b.md']);
  // `closed` isn't listed as an empty folder, because its content is unknown. `p/vanished` comes
  // last, since files are opened after the walk has ended.
  expect(result).toMatchObject({
    directoryPaths: ['p/empty'],
    unreadablePaths: ['p/closed', 'p/broken', 'p/vanished'],
  });
});

// `toBe` checks that the original error arrives unwrapped. In the last case the signal is aborted
// beforehand, so its reason is thrown before any child is listed.
test.each([
  ['folder that cannot be read', entry('p', [], true), new AbortController().signal],
  ['file that has vanished', entry('vanished'), new AbortController().signal],
  ['folder whose reading is aborted', entry('p', [entry('q', [])]), AbortSignal.abort(unreadable)],
])('a dropped %s fails', (_, dropped, signal) =>
  expect(walkDroppedEntry(dropped, 10, signal)).rejects.toBe(unreadable),
);
