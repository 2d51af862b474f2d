/*
 * Displays a file version by turning it into a viewer source and handing that to `FileViewer` with
 * a matching set of adapters. The source depends on the version's fields alone, and the adapters
 * on the path and two callbacks, so each is rebuilt only when its own inputs change. Links and
 * images in the markdown go back to the host through optional props.
 */
import { FileViewer } from '@agent-ui/file-viewer/file-viewer';
import { codeAdapter } from '@agent-ui/file-viewer/viewers/code/code-adapter';
import { contextMarkdownAdapter } from '@agent-ui/file-viewer/viewers/context-markdown/context-markdown-adapter';
import { resolveMarkdownLinkTarget } from '@agent-ui/file-viewer/viewers/context-markdown/resolve-markdown-link-target';
import { versionDiffAdapters } from '@agent-ui/file-viewer/viewers/diff/diff-adapter';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { hasStatementPerLine } from '@workspace-ui/server/path-rules';
import { useMemo } from 'react';
import { type FileVersion, versionSource } from './version-source';

export interface PreviewHistoryCoreProps extends FileVersion {
  locale: string;
  onOpenUri?(uri: string): void;
  /** Downloads a picture of the markdown text. */
  loadImage?(uri: string): Promise<Blob | undefined>;
}

/** Shows one version of a file: as a diff if it has `changes`, and otherwise as markdown or its source. */
export function PreviewHistoryCore(props: PreviewHistoryCoreProps) {
  const { content, changes, view, path, addedFile, deletedFile, locale } = props;
  // The fields are listed singly because `props` is a new object on each render.
  const source = useMemo(
    () => versionSource({ content, changes, view, path, addedFile, deletedFile }),
    [content, changes, view, path, addedFile, deletedFile],
  );
  // Both callbacks are dependencies of the adapters, so they need a stable identity to keep the
  // list from being rebuilt on every render.
  const onOpenHalvetUri = useStableCallback((uri: string) => props.onOpenUri?.(uri));
  const loadImageBlob = useStableCallback(async (src: string) => {
    // Image sources may be relative to the file, hence `path`. A source that doesn't resolve, or a
    // host without `loadImage`, yields undefined.
    const uri = resolveMarkdownLinkTarget(src, path);
    return uri ? props.loadImage?.(uri) : undefined;
  });
  const adapters = useMemo(
    () => [
      ...versionDiffAdapters,
      contextMarkdownAdapter({
        markdownPath: path,
        keepsLineEnds: path !== undefined && hasStatementPerLine(path),
        loadImageBlob,
        onOpenHalvetUri,
      }),
      codeAdapter({ showLineNumbers: true }),
    ],
    [path, loadImageBlob, onOpenHalvetUri],
  );
  // With changes, `view` has already shaped the diff text in `versionSource`, so the viewer gets
  // no mode.
  return (
    <FileViewer
      className="kx-file-history__core"
      adapters={adapters}
      source={source}
      viewMode={changes ? undefined : view}
      capabilities={false}
      toolbar={false}
      locale={locale}
    />
  );
}
