import {
  ancestorPaths,
  isIgnoredPath,
  type LocalReadResult,
  type LocalUploadResourceItem,
  type LocalUploadSource,
  type ValidateFile,
} from './local-upload-item';

const naturalOrder = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** Returns the rows of a source that has been read, sorted by path. A file's row keeps its preview row's id. */
export function buildSourceResourceItems(
  { sourceId, previewItem }: LocalUploadSource,
  { files, directoryPaths }: LocalReadResult,
  validateFile: ValidateFile,
): LocalUploadResourceItem[] {
  const fileItems = files
    .filter(({ relativePath }) => !isIgnoredPath(relativePath))
    .map(({ file, relativePath }): LocalUploadResourceItem => {
      const id = previewItem.kind === 'file' ? previewItem.id : `file:${sourceId}:${relativePath}`;
      const errorMessage = validateFile(file);
      return {
        id,
        sourceId,
        kind: 'file',
        relativePath,
        file,
        errorMessage,
        status: errorMessage ? 'error' : 'pending',
      };
    });

  const foldersWithFiles = new Set(fileItems.flatMap(({ relativePath }) => ancestorPaths(relativePath)));
  const candidates = new Set(
    directoryPaths ?? files.flatMap(({ relativePath }) => ancestorPaths(relativePath)),
  );
  const folderItems = [...candidates]
    .filter((path) => !foldersWithFiles.has(path))
    .map(
      (relativePath): LocalUploadResourceItem => ({
        id: `directory:${sourceId}:${relativePath}`,
        sourceId,
        kind: 'directory',
        relativePath,
        status: 'pending',
      }),
    );

  return [...fileItems, ...folderItems].sort((a, b) => naturalOrder.compare(a.relativePath, b.relativePath));
}
