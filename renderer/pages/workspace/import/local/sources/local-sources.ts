import type { LocalUploadSource } from './local-upload-item';
import { readDirectoryHandle, walkDroppedEntry } from './walk-folder';

type DirectoryPickerWindow = { showDirectoryPicker?(): Promise<FileSystemDirectoryHandle> };

let lastSourceNumber = 0;

/**
 * Returns the sources of a drop: one more than the limit at most, so that the caller notices the excess.
 * Call this inside the drop event, because the browser empties the items afterwards.
 */
export function readDroppedSources({ items, files }: DataTransfer, limit: number): LocalUploadSource[] {
  const entries: FileSystemEntry[] = [];
  for (let index = items.length - 1; index >= 0 && entries.length <= limit; index--) {
    const entry = items[index]?.webkitGetAsEntry();
    if (entry) entries.unshift(entry);
  }
  return entries.length > 0
    ? entries.map((entry) => entrySource(entry, limit))
    : pickedFileSources(files, limit);
}

/** Like a drop, returns one source more than the limit at most. */
export function pickedFileSources(files: FileList | null, limit: number): LocalUploadSource[] {
  return [...(files ?? [])]
    .slice(-(limit + 1))
    .map((file) =>
      createSource('file', file.name, async () => ({ files: [{ file, relativePath: file.name }] })),
    );
}

/** Uses the folder input's entries if it exposes any. Its plain file list doesn't show empty folders. */
export function directorySourcesFromInput(input: HTMLInputElement, limit: number): LocalUploadSource[] {
  const folders = (input.webkitEntries ?? []).filter((entry) => entry.isDirectory);
  if (folders.length > 0) return folders.map((entry) => entrySource(entry, limit));

  const picked = [...(input.files ?? [])];
  const files = picked
    .slice(-limit)
    .map((file) => ({ file, relativePath: file.webkitRelativePath || file.name }));
  const name = files[0]?.relativePath.split('/')[0];
  const discardedCount = picked.length - files.length;
  return name ? [createSource('directory', name, async () => ({ files, discardedCount }))] : [];
}

export const hasDirectoryPicker = (): boolean => 'showDirectoryPicker' in window;

/** Rejects with an `AbortError` when the user cancels. */
export async function pickDirectoryWithPicker(limit: number): Promise<LocalUploadSource[]> {
  const handle = await (window as DirectoryPickerWindow).showDirectoryPicker?.();
  if (!handle) return [];
  return [createSource('directory', handle.name, (signal) => readDirectoryHandle(handle, limit, signal))];
}

function entrySource(entry: FileSystemEntry, limit: number): LocalUploadSource {
  const kind = entry.isDirectory ? 'directory' : 'file';
  return createSource(kind, entry.name, (signal) => walkDroppedEntry(entry, limit, signal));
}

function createSource(
  kind: 'file' | 'directory',
  name: string,
  readFiles: LocalUploadSource['readFiles'],
): LocalUploadSource {
  const sourceId = `source-${++lastSourceNumber}`;
  return {
    sourceId,
    readFiles,
    previewItem: { id: sourceId, sourceId, kind, relativePath: name, status: 'loading' },
  };
}
