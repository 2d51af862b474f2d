/** A row of the upload list: a file to upload, or a folder to create because it holds no file. */
export interface LocalUploadResourceItem {
  id: string;
  kind: 'file' | 'directory';
  /** The path inside the selection, without empty segments. */
  relativePath: string;
  sourceId: string;
  status: 'loading' | 'pending' | 'error';
  errorMessage?: string;
  file?: File;
}

interface LocalFile {
  file: File;
  relativePath: string;
}

export interface LocalReadResult {
  files: LocalFile[];
  /** The folders that hold no file. If absent, they are derived from the files' paths. */
  directoryPaths?: string[];
  /** How many entries the limit left out. */
  discardedCount?: number;
}

/** One dropped or picked file or folder that hasn't been read yet. */
export interface LocalUploadSource {
  sourceId: string;
  previewItem: LocalUploadResourceItem;
  readFiles(signal: AbortSignal): Promise<LocalReadResult>;
}

/** Returns the reason why a file can't be uploaded, if there is one. */
export type ValidateFile = (file: File) => string | undefined;

export const isIgnoredPath = (path: string): boolean => path.split('/').includes('.DS_Store');

/** Returns the folders above a path, outermost first: `a` and `a/b` for `a/b/c.txt`. */
export function ancestorPaths(path: string): string[] {
  const segments = path.split('/');
  return segments.slice(1).map((_, index) => segments.slice(0, index + 1).join('/'));
}
