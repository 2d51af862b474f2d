/*
 * Turns the result of reading one source into list rows: validated files and the folders that hold
 * no file, merged in one order.
 */
import type {
  LocalReadResult,
  LocalUploadResourceItem,
  LocalUploadSource,
  ValidateFile,
} from './local-upload-item';

/**
 * Compares digits by value, so `a2` precedes `a10`, and ignores case and accents.
 */
const naturalOrder = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** Returns the rows of a source that has been read, sorted by path. A file's row keeps its preview row's id. */
export function buildSourceResourceItems(
  { sourceId, previewItem }: LocalUploadSource,
  { files, directoryPaths = [] }: LocalReadResult,
  validateFile: ValidateFile,
): LocalUploadResourceItem[] {
  const fileItems = files.map(({ file, relativePath, reopen }): LocalUploadResourceItem => {
    // The store replaces a loading row by its id, so a single file has to keep it. Files of a
    // folder combine source and path, which keeps equal paths of two drops apart.
    const id = previewItem.kind === 'file' ? previewItem.id : `file:${sourceId}:${relativePath}`;
    const errorMessage = validateFile(file);
    return {
      id,
      sourceId,
      kind: 'file',
      relativePath,
      file,
      reopen,
      errorMessage,
      status: errorMessage ? 'error' : 'pending',
    };
  });
  const folderItems = directoryPaths.map(
    (relativePath): LocalUploadResourceItem => ({
      id: `directory:${sourceId}:${relativePath}`,
      sourceId,
      kind: 'directory',
      relativePath,
      status: 'pending',
    }),
  );

  // The sort is stable, so paths that compare equal keep files before folders.
  return [...fileItems, ...folderItems].sort((a, b) => naturalOrder.compare(a.relativePath, b.relativePath));
}
