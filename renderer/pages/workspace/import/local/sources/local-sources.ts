import {
  ancestorPaths,
  isIgnoredPath,
  type LocalReadResult,
  type LocalUploadSource,
} from './local-upload-item';
import { readDirectoryHandle, walkDroppedEntry } from './walk-folder';

type DirectoryPickerWindow = { showDirectoryPicker?(): Promise<FileSystemDirectoryHandle> };

let lastSourceNumber = 0;

/**
 * Returns the sources of a drop. `limit` holds for each folder.
 * Call this inside the drop event, because the browser empties the items afterwards.
 */
export function readDroppedSources({ items, files }: DataTransfer, limit: number): LocalUploadSource[] {
  const entries = [...items].flatMap((item) => item.webkitGetAsEntry() ?? []);
  return entries.length > 0 ? entries.map((entry) => entrySource(entry, limit)) : pickedFileSources(files);
}

export const pickedFileSources = (files: FileList | null): LocalUploadSource[] =>
  [...(files ?? [])].map((file) =>
    createSource('file', file.name, async () => ({ files: [{ file, relativePath: file.name }] })),
  );

/** Uses the folder input's entries if it exposes any. Its plain file list doesn't show empty folders. */
export function directorySourcesFromInput(input: HTMLInputElement, limit: number): LocalUploadSource[] {
  const folders = (input.webkitEntries ?? []).filter((entry) => entry.isDirectory);
  if (folders.length > 0) return folders.map((entry) => entrySource(entry, limit));

  const picked = [...(input.files ?? [])].map((file) => ({
    file,
    relativePath: file.webkitRelativePath || file.name,
  }));
  const name = picked[0]?.relativePath.split('/')[0];
  return name ? [createSource('directory', name, async () => readFileList(picked, limit))] : [];
}

export const hasDirectoryPicker = (): boolean => 'showDirectoryPicker' in window;

/** Rejects with an `AbortError` when the user cancels. */
export async function pickDirectoryWithPicker(limit: number): Promise<LocalUploadSource[]> {
  const handle = await (window as DirectoryPickerWindow).showDirectoryPicker?.();
  if (!handle) return [];
  return [createSource('directory', handle.name, (signal) => readDirectoryHandle(handle, limit, signal))];
}

/** Finds the folders of a plain file list that hold only ignored files. */
function readFileList(picked: LocalReadResult['files'], limit: number): LocalReadResult {
  const files = picked.filter(({ relativePath }) => !isIgnoredPath(relativePath));
  const foldersWithFiles = new Set(files.flatMap(({ relativePath }) => ancestorPaths(relativePath)));
  const paths = new Set(picked.flatMap(({ relativePath }) => [...ancestorPaths(relativePath), relativePath]));
  const filePaths = new Set(files.map(({ relativePath }) => relativePath));
  return {
    files: files.slice(-limit),
    directoryPaths: [...paths].filter(
      (path) => !isIgnoredPath(path) && !filePaths.has(path) && !foldersWithFiles.has(path),
    ),
    discardedCount: Math.max(0, files.length - limit),
    // An ignored folder stands for everything in it.
    ignoredPaths: [...paths].filter(
      (path) => isIgnoredPath(path) && !ancestorPaths(path).some(isIgnoredPath),
    ),
  };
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
