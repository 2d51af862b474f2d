import { FileViewer } from '@agent-ui/file-viewer/file-viewer';
import { codeAdapter } from '@agent-ui/file-viewer/viewers/code/code-adapter';
import { versionDiffAdapters } from '@agent-ui/file-viewer/viewers/diff/diff-adapter';
import { markdownAdapter } from '@agent-ui/file-viewer/viewers/markdown/markdown-adapter';
import { useMemo } from 'react';
import { frontMatterPlugin } from '../file-preview/markdown/front-matter-plugin';
import { type FileVersion, versionSource } from './version-source';

export interface PreviewHistoryCoreProps extends FileVersion {
  locale: string;
}

const historyPreviewAdapters = [
  ...versionDiffAdapters,
  markdownAdapter({ rendererProps: { sourcePlugins: [frontMatterPlugin] } }),
  codeAdapter({ showLineNumbers: true }),
];

/** Shows one version of a file: as a diff if it has `changes`, and otherwise as markdown or its source. */
export function PreviewHistoryCore(props: PreviewHistoryCoreProps) {
  const { content, changes, view, path, addedFile, deletedFile, locale } = props;
  const source = useMemo(
    () => versionSource({ content, changes, view, path, addedFile, deletedFile }),
    [content, changes, view, path, addedFile, deletedFile],
  );
  return (
    <FileViewer
      className="kx-file-history__core"
      adapters={historyPreviewAdapters}
      source={source}
      viewMode={changes ? undefined : view}
      capabilities={false}
      toolbar={false}
      locale={locale}
    />
  );
}
