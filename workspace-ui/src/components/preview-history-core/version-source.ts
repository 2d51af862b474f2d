import type { ViewerSource } from '@agent-ui/file-viewer/viewer-source';
import {
  buildVersionDiffText,
  DEFAULT_VERSION_PATH,
  type VersionDiffLine,
} from '@agent-ui/file-viewer/viewers/diff/version-diff-text';
import { withoutLineEnd } from '@ui-base/text/split-lines';

export interface VersionChange {
  kind: 'same' | 'added' | 'removed';
  /** The line with its terminator. Only a last line can lack one. */
  text: string;
}

export interface FileVersion {
  content: string;
  /** The comparison with another version. Absent when there is none, or when the two are the same. */
  changes?: readonly VersionChange[];
  view: 'preview' | 'source';
  path?: string;
  addedFile?: boolean;
  deletedFile?: boolean;
}

/** Returns the file that shows a version: the diff of its changes, or else its own text. */
export function versionSource({
  content,
  changes,
  view,
  path,
  addedFile,
  deletedFile,
}: FileVersion): ViewerSource {
  if (!changes) return textSource(content, path?.split('/').pop() || DEFAULT_VERSION_PATH, 'markdown');
  const lines = changes.map(({ kind, text }): VersionDiffLine => {
    const line = withoutLineEnd(text);
    return {
      kind: kind === 'same' ? 'context' : kind,
      content: line,
      noNewlineAtEnd: line === text,
      filePath: path,
      isNewFile: addedFile,
      isDeletedFile: deletedFile,
    };
  });
  return textSource(buildVersionDiffText(lines, view), 'version.diff', 'diff');
}

function textSource(text: string, name: string, fileType: string): ViewerSource {
  return { kind: 'bytes', bytes: new TextEncoder().encode(text), name, fileType };
}
