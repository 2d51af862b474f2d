/*
 * Shows a markdown string in the file viewer by wrapping it in a `File` and passing a single
 * adapter that is held to one view mode. What gets rebuilt depends on the two memos: another text
 * or file name makes a new source, and another path, view mode or cache key makes a new adapter.
 * The callbacks read `props` inside wrappers, so the adapter needn't hold the caller's own
 * functions.
 */
import { useUiLocale } from '@ui-base/language/locale-context';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useMemo } from 'react';
import { FileViewer } from '../../file-viewer';
import type { AdapterFactory } from '../../viewer-adapter';
import type { ViewerSource } from '../../viewer-source';
import { type ContextMarkdownOptions, contextMarkdownAdapter } from './context-markdown-adapter';

export interface MarkdownDocumentViewProps extends ContextMarkdownOptions {
  content: string;
  fileName?: string;
  viewMode?: 'preview' | 'source';
  /** Identifies where the images come from; another value loads them all again. */
  imageCacheKeyPrefix?: string;
}

/**
 * Kept outside the component so that each render passes the same object.
 */
const CAPABILITIES = { download: false };

/** Shows a markdown text whose links and images may point to other resources. */
export function MarkdownDocumentView(props: MarkdownDocumentViewProps) {
  const {
    content,
    fileName = 'document.md',
    viewMode = 'preview',
    markdownPath,
    imageCacheKeyPrefix,
  } = props;
  const locale = useUiLocale();
  const latestLoader = useStableCallback((destination: string) => props.loadImageBlob?.(destination));
  // Stays `undefined` when the caller gives no loader, since the wrapper by itself would pass for
  // one.
  const loadImageBlob = props.loadImageBlob && latestLoader;
  const onOpenHalvetUri = useStableCallback((uri: string) => props.onOpenHalvetUri?.(uri));

  const source = useMemo<ViewerSource>(
    () => ({
      kind: 'file',
      file: new File([content], fileName, { type: 'text/markdown' }),
      fileType: 'markdown',
    }),
    [content, fileName],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new adapter is what drops the loaded images
  const adapters = useMemo<AdapterFactory[]>(() => {
    const create = contextMarkdownAdapter({ markdownPath, loadImageBlob, onOpenHalvetUri });
    return [
      (context) => {
        const adapter = create(context);
        // Leaves only the requested mode in the list. If the adapter lists no modes, this stays
        // `undefined`.
        const supportedViewModes = adapter.supportedViewModes?.filter(({ value }) => value === viewMode);
        return { ...adapter, supportedViewModes, getDefaultViewMode: () => viewMode };
      },
    ];
  }, [markdownPath, loadImageBlob, onOpenHalvetUri, viewMode, imageCacheKeyPrefix]);

  return (
    <FileViewer
      adapters={adapters}
      source={source}
      capabilities={CAPABILITIES}
      toolbar={false}
      locale={locale}
    />
  );
}
