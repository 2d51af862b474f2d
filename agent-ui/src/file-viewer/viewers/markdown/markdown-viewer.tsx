import './markdown-viewer.css';
import { defaultMarkdownCopy } from '@agent-ui/chat/markdown/markdown-copy';
import { classNames } from '@ui-base/text/class-names';
import { useEffect, useMemo, useRef, useState } from 'react';
import { AgenticMarkdown } from '../../../chat/markdown/agentic-markdown';
import type { AgenticMarkdownHandle, MarkdownEventCallbacks } from '../../../chat/markdown/markdown-props';
import type { ImageOptions, LinkPolicy, MarkdownSlots } from '../../../chat/markdown/slot-types';
import { resolveTextAnnotation } from '../../annotations/text-anchor';
import { useAnnotationHighlights } from '../../annotations/use-annotation-highlights';
import { useDomSearch } from '../../annotations/use-dom-search';
import { useSelectionEmitter } from '../../annotations/use-selection-emitter';
import { PartialNote } from '../../chrome/partial-note';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { normalizeViewerLocale, viewerTranslator } from '../../config/viewer-labels';
import { useDecodedText } from '../../decoding/use-decoded-text';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps, ViewerComponent } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { CodeViewer } from '../code/code-viewer';
import { frontMatterPlugin } from './front-matter-plugin';
import { DOCUMENT_IMAGES, DOCUMENT_PARSING, type MarkdownViewerOptions } from './markdown-options';
import { DocumentImage, RemoteImagesContext, useRemoteImages } from './remote-images';
import { resolveImageSource } from './resolve-image-source';

interface MarkdownPreviewProps {
  viewer: ContentViewerProps;
  options: MarkdownViewerOptions;
  emitSelection: EmitSelection | undefined;
}

const SOURCE_PLUGINS = [frontMatterPlugin];
const SLOTS: MarkdownSlots = { Image: DocumentImage };
const LINKS_TO_CALLBACK: LinkPolicy = { render: true, callback: true, navigation: 'callback' };

export function createMarkdownViewerComponent(
  options: MarkdownViewerOptions,
  emitSelection?: EmitSelection,
): ViewerComponent<ContentViewerProps> {
  return (props) =>
    props.viewMode === 'source' ? (
      <CodeViewer {...props} options={{ language: 'markdown' }} emitSelection={emitSelection} />
    ) : (
      <MarkdownPreview viewer={props} options={options} emitSelection={emitSelection} />
    );
}

function MarkdownPreview({ viewer, options, emitSelection }: MarkdownPreviewProps) {
  const {
    admission,
    annotations,
    content,
    fallbackToDownload,
    fileName,
    fileType,
    locale,
    resources,
    theme,
  } = viewer;
  const { onLoadingChange, onViewerStateChange, registerHandle } = viewer;
  const { rendererProps = {}, onLinkClick, allowedLinkProtocols } = options;
  const block = `${useViewerPrefix()}-markdown`;
  const partial = admission.mode === 'partial';
  const translate = viewerTranslator(locale);

  const { text, loading, error } = useDecodedText(content, admission);
  useEffect(() => {
    if (error) fallbackToDownload('decode-failed');
  }, [error, fallbackToDownload]);
  // The renderer draws the head of a long document at once and the rest in slices, so don't wait for its end.
  useRendererLoading(onLoadingChange, loading);

  const scrollContainerRef = useRef<HTMLElement>(null);
  const rendererRef = useRef<AgenticMarkdownHandle>(null);
  const rootRef = useRef<HTMLElement>(null);
  const [rootVersion, setRootVersion] = useState(0);
  useAnnotationHighlights({ annotations, resolveRange: resolveTextAnnotation, rootRef, rootVersion });
  useDomSearch({ onViewerStateChange, partial, registerHandle, rootRef, rootVersion, scrollContainerRef });
  useSelectionEmitter({ emitSelection, fileType, mode: 'preview', rootRef, rootVersion });

  function onFinished(): void {
    rootRef.current = rendererRef.current?.getRootElement() ?? null;
    setRootVersion((version) => version + 1);
    rendererProps.onFinished?.();
  }

  const remoteImages = useRemoteImages(text, options.trustsImages, translate);
  const hostImageOptions = rendererProps.imageOptions;
  const imageOptions = useMemo<ImageOptions>(
    () => ({
      ...DOCUMENT_IMAGES,
      ...hostImageOptions,
      forceHttps: false,
      processSrcBeforeLoad: (src) => resolveImageSource(src, resources, hostImageOptions),
    }),
    [hostImageOptions, resources],
  );
  const eventCallbacks: MarkdownEventCallbacks = { ...rendererProps.eventCallbacks };
  if (onLinkClick)
    eventCallbacks.onLinkClick = (event, { url }) => onLinkClick(event, { url, fileName, fileType });

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll the text
    <section ref={scrollContainerRef} className={block} aria-label={fileName} data-theme={theme} tabIndex={0}>
      {partial && <PartialNote block={block}>{translate('preview.partial')}</PartialNote>}
      {!loading && (
        <RemoteImagesContext value={remoteImages}>
          <AgenticMarkdown
            // The chat kit's own catalog is Chinese.
            translate={normalizeViewerLocale(locale) === 'en-US' ? defaultMarkdownCopy : undefined}
            sourcePlugins={SOURCE_PLUGINS}
            {...rendererProps}
            slots={{ ...SLOTS, ...rendererProps.slots }}
            mermaidOptions={{
              remoteImages: remoteImages.areTrusted === true,
              ...rendererProps.mermaidOptions,
            }}
            parsing={{ ...DOCUMENT_PARSING, ...rendererProps.parsing }}
            ref={rendererRef}
            className={classNames(`${block}__content`, rendererProps.className)}
            markdown={text}
            imageOptions={imageOptions}
            allowedLinkProtocols={allowedLinkProtocols}
            linkPolicy={onLinkClick ? LINKS_TO_CALLBACK : rendererProps.linkPolicy}
            eventCallbacks={eventCallbacks}
            onFinished={onFinished}
          />
        </RemoteImagesContext>
      )}
    </section>
  );
}
