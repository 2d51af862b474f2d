import './html-viewer.css';
import { useEffect, useMemo, useRef, useState } from 'react';
import { PartialNote } from '../../chrome/partial-note';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { viewerTranslator } from '../../config/viewer-labels';
import { useDecodedText } from '../../decoding/use-decoded-text';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps, ViewerComponent } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { CodeViewer } from '../code/code-viewer';
import { htmlText } from './html-text';
import { sanitizeHtmlDocument } from './sanitize-html-document';
import { createBridgeToken, useHtmlBridge } from './use-html-bridge';

/** A frame's load event waits for every remote picture and font, and one of them may never come. */
const LONGEST_FRAME_WAIT_MS = 1000;

export function createHtmlViewerComponent(
  emitSelection?: EmitSelection,
): ViewerComponent<ContentViewerProps> {
  return (props) =>
    props.viewMode === 'source' ? (
      <CodeViewer {...props} options={{ language: 'markup' }} emitSelection={emitSelection} />
    ) : (
      <HtmlPreview viewer={props} emitSelection={emitSelection} />
    );
}

function HtmlPreview({
  viewer,
  emitSelection,
}: {
  viewer: ContentViewerProps;
  emitSelection?: EmitSelection;
}) {
  const { admission, annotations, content, fallbackToDownload, fileName, locale, theme } = viewer;
  const { onLoadingChange, registerHandle } = viewer;
  const block = `${useViewerPrefix()}-html`;
  const frameRef = useRef<HTMLIFrameElement>(null);
  const { text, loading, error } = useDecodedText(content, admission);
  useEffect(() => {
    if (error) fallbackToDownload('decode-failed');
  }, [error, fallbackToDownload]);

  useEffect(() => {
    registerHandle({ getText: () => htmlText(text) });
    return () => registerHandle(null);
  }, [registerHandle, text]);

  const enableSelection = emitSelection !== undefined;
  const hasBridge = enableSelection || annotations.length > 0;
  const page = useMemo(() => {
    if (!text) return undefined;
    const bridge = hasBridge ? { token: createBridgeToken(), enableSelection } : undefined;
    return { html: sanitizeHtmlDocument(text, bridge), token: bridge?.token };
  }, [text, hasBridge, enableSelection]);
  useHtmlBridge({ frameRef, token: page?.token, annotations, emitSelection });

  const [shownPage, setShownPage] = useState<typeof page>();
  useEffect(() => {
    const timer = setTimeout(() => setShownPage(page), LONGEST_FRAME_WAIT_MS);
    return () => clearTimeout(timer);
  }, [page]);
  useRendererLoading(onLoadingChange, loading || shownPage !== page);

  return (
    <section className={block} aria-label={fileName} data-theme={theme}>
      {admission.mode === 'partial' && (
        <PartialNote block={block}>{viewerTranslator(locale)('preview.partial')}</PartialNote>
      )}
      {page && (
        <iframe
          // A changed sandbox takes effect only in a new frame.
          key={page.token}
          ref={frameRef}
          className={`${block}__frame`}
          // The page's `prefers-color-scheme` rules follow this.
          style={{ colorScheme: theme }}
          title={fileName || 'HTML preview'}
          referrerPolicy="no-referrer"
          // Never add allow-same-origin: a frame of our origin can read the API key through its parent.
          sandbox={hasBridge ? 'allow-scripts' : ''}
          // Inline at any size: a sandboxed frame with a blob URL may not even follow its own `#x` links.
          srcDoc={page.html}
          onLoad={() => setShownPage(page)}
        />
      )}
    </section>
  );
}
