import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import { useEffect, useMemo, useState } from 'react';
import { ContentResource } from '../../readers/content-resource';
import type { AdapterFactory, LoadedViewer } from '../../viewer-adapter';
import type { ContentViewerProps } from '../../viewer-props';
import { markdownAdapter } from '../markdown/markdown-adapter';
import { headingSlug, isSameButForHyphens } from './heading-slug';
import { type LoadImageBlob, MarkdownImages } from './markdown-images';
import type { PreparedMarkdown } from './prepared-markdown';
import { resolveMarkdownLinkTarget } from './resolve-markdown-link-target';

export interface ContextMarkdownOptions {
  /** The document's own URI, against which relative links and images are resolved. */
  markdownPath?: string;
  loadImageBlob?: LoadImageBlob;
  onOpenHalvetUri?(uri: string): void;
}

type ContextViewerProps = ContentViewerProps<PreparedMarkdown | undefined>;

const HTML_TAGS =
  'a b blockquote br code del details em h1 h2 h3 h4 h5 h6 hr img li ol p pre s strong summary table tbody td th thead tr ul'.split(
    ' ',
  );

// The renderer's default is a cropped thumbnail, which would hide parts of a diagram.
const NATURAL_SIZE = { width: 'auto', height: 'auto', objectFit: 'contain' } as const;

/** The markdown adapter for documents that refer to other resources by `halvet://` URIs and relative paths. */
export function contextMarkdownAdapter(
  options: ContextMarkdownOptions = {},
  sourceOnly = false,
): AdapterFactory {
  return (context) => {
    // `prepare` replaces this map and the click handler reads it at the moment of the click,
    // because the handler is made before any document has been prepared.
    let destinations: PreparedMarkdown['destinations'] = new Map();
    const inner = markdownAdapter({
      rendererProps: { parsing: { enabledHtmlTags: HTML_TAGS }, imageOptions: NATURAL_SIZE },
      onLinkClick(event, { url = '' }) {
        event.preventDefault();
        // An address that is no placeholder, such as `#top`, has no entry in the map and is
        // followed as the renderer gives it.
        followLink(event.currentTarget, destinations.get(url) ?? url, options);
      },
    })(context);
    return {
      ...inner,
      async prepare(content: ContentResource, { signal }) {
        if (sourceOnly) return undefined;
        const { prepareContextMarkdownPreview } = await import('./prepare-context-markdown-preview');
        const text = await content.getText();
        // The text may arrive after the request was aborted. Throwing here, before `destinations`
        // is set, keeps an outdated document from replacing the map of the current one.
        signal.throwIfAborted();
        const prepared = prepareContextMarkdownPreview(text, options.markdownPath);
        destinations = prepared.destinations;
        return prepared;
      },
      async load(loadContext) {
        const { Component } = await inner.load(loadContext);
        return { Component: withPreparedDocument(Component, options.loadImageBlob) };
      },
    };
  };
}

/**
 * Each call makes a new component type, which React would mount afresh, so it belongs in `load`
 * and not in a render.
 */
function withPreparedDocument(Viewer: LoadedViewer['Component'], loadImageBlob?: LoadImageBlob) {
  return (props: ContextViewerProps) => (
    <ContextMarkdown Viewer={Viewer} viewerProps={props} loadImageBlob={loadImageBlob} />
  );
}

interface ContextMarkdownProps {
  Viewer: LoadedViewer['Component'];
  viewerProps: ContextViewerProps;
  loadImageBlob?: LoadImageBlob;
}

function ContextMarkdown({ Viewer, viewerProps, loadImageBlob }: ContextMarkdownProps) {
  const { content, resources, viewMode } = viewerProps;
  // Source mode must not show placeholders. With `undefined` here, both memos below fall back to
  // the original content and resources.
  const prepared = viewMode === 'source' ? undefined : viewerProps.prepared;
  // Made once per mount with the loader of that first render, and released by the effect's
  // cleanup.
  const [images] = useState(() => new MarkdownImages(loadImageBlob));
  useEffect(() => () => images.release(), [images]);
  const preparedContent = useMemo(
    () =>
      prepared && new ContentResource({ kind: 'bytes', bytes: new TextEncoder().encode(prepared.content) }),
    [prepared],
  );
  const allResources = useMemo(
    () => (prepared ? images.addTo(resources, prepared.destinations) : resources),
    [prepared, images, resources],
  );
  return (
    <div data-context-markdown style={{ height: '100%' }}>
      <Viewer {...viewerProps} content={preparedContent ?? content} resources={allResources} />
    </div>
  );
}

function followLink(link: Element, destination: string, options: ContextMarkdownOptions): void {
  const uri = resolveMarkdownLinkTarget(destination, options.markdownPath);
  if (uri) {
    options.onOpenHalvetUri?.(uri);
  } else if (destination.startsWith('#')) {
    findHeading(link, decodeUriSegment(destination.slice(1)))?.scrollIntoView({ block: 'start' });
  } else if (/^(https?:\/\/|mailto:|\/)/i.test(destination)) {
    window.open(destination, '_blank', 'noopener,noreferrer');
  }
}

/**
 * Searches just the document around the link. An exact slug wins over one that differs in hyphens,
 * so the second pass serves cases such as `#使用react` for the heading "使用 React", whose slug is
 * `使用-react`.
 */
function findHeading(link: Element, slug: string): Element | undefined {
  const root = link.closest('[data-context-markdown]');
  const headings = [...(root?.querySelectorAll('h1, h2, h3, h4, h5, h6') ?? [])];
  return (
    headings.find((heading) => headingSlug(heading.textContent) === slug) ??
    headings.find((heading) => isSameButForHyphens(headingSlug(heading.textContent), slug))
  );
}
