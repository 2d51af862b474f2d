import { shouldIgnoreSyncEntry } from '@shared/ignored-entries';

/** A row of the upload list: a file to upload, or a folder to create because it holds no file. */
export interface LocalUploadResourceItem {
  id: string;
  kind: 'file' | 'directory';
  /** The path inside the selection, without empty segments. */
  relativePath: string;
  sourceId: string;
  /** An item that "failed" to be uploaded can be sent again; one with an "error" can't be sent. */
  status: 'loading' | 'pending' | 'failed' | 'error';
  errorMessage?: string;
  file?: File;
  reopen?: LocalFile['reopen'];
}

interface LocalFile {
  file: File;
  relativePath: string;
  /** Takes the file again. A `File` can't be read once the file on disk has changed. */
  reopen?(): Promise<File>;
}

export interface LocalReadResult {
  files: LocalFile[];
  /** The folders that hold no file. */
  directoryPaths?: string[];
  /** How many entries the limit cut off. */
  discardedCount?: number;
  /** The entries of a folder that aren't uploaded: hidden, temporary and generated ones. */
  ignoredPaths?: string[];
  /** The entries of a folder that couldn't be read. */
  unreadablePaths?: string[];
}

/** One dropped or picked file or folder that hasn't been read yet. */
export interface LocalUploadSource {
  sourceId: string;
  previewItem: LocalUploadResourceItem;
  readFiles(signal: AbortSignal): Promise<LocalReadResult>;
}

/** Returns the reason why a file can't be uploaded, if there is one. */
export type ValidateFile = (file: File) => string | undefined;

/** A dropped or picked folder itself is never ignored, nor is a file on its own. */
export function isIgnoredPath(path: string): boolean {
  const rootEnd = path.indexOf('/');
  return rootEnd >= 0 && shouldIgnoreSyncEntry(path.slice(rootEnd + 1));
}

/** Returns the folders above a path, outermost first: `a` and `a/b` for `a/b/c.txt`. */
export function ancestorPaths(path: string): string[] {
  const segments = path.split('/');
  return segments.slice(1).map((_, index) => segments.slice(0, index + 1).join('/'));
}
