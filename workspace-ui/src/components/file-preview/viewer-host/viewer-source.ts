import type { ViewerResource, ViewerSource } from '@agent-ui/file-viewer/viewer-source';
import { isCodeFileName } from '@agent-ui/file-viewer/viewers/code/code-languages';
import { useMemo, useState } from 'react';
import type { PreviewSource } from '../model/preview-source';

const NO_RESOURCES: readonly ViewerResource[] = [];

function toViewerSource(source: PreviewSource): ViewerSource | undefined {
  const { content, file, url, fileName, fileType, size, identity } = source;
  const type = fileType ?? (isCodeFileName(fileName) ? 'code' : undefined);
  const details = { name: fileName, size, identity, ...(type && { fileType: type }) };
  if (content !== undefined) return { ...details, kind: 'text', text: content };
  if (file) {
    const named = file instanceof File ? file : new File([file], fileName, { type: file.type });
    return { ...details, kind: 'file', file: named };
  }
  return url ? { ...details, kind: 'url', url } : undefined;
}

/** Keeps its identity while the fields of the source stay the same. */
export function useViewerSource(source: PreviewSource) {
  const { path, content, file, url, fileName, fileType, size, identity } = source;
  return useMemo(
    () => toViewerSource({ path, content, file, url, fileName, fileType, size, identity }),
    [path, content, file, url, fileName, fileType, size, identity],
  );
}

/** Keeps its identity while the entries stay the same. */
export function useViewerResources(given = NO_RESOURCES): readonly ViewerResource[] {
  // A host may build the list anew at each render; only other entries are a change.
  const [resources, setResources] = useState(given);
  const isSame =
    given.length === resources.length &&
    given.every(
      ({ key, source }, index) => key === resources[index]?.key && source === resources[index].source,
    );
  if (!isSame) setResources(given);
  return resources;
}
