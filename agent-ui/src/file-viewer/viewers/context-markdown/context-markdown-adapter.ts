import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import type { AdapterFactory } from '../../viewer-adapter';
import { markdownAdapter } from '../markdown/markdown-adapter';
import { headingSlug, isSameButForHyphens } from './heading-slug';
import { type LoadImageBlob, MarkdownImages } from './markdown-images';
import { resolveMarkdownLinkTarget } from './resolve-markdown-link-target';

export interface ContextMarkdownOptions {
  /** The document's own URI, against which relative links are resolved. */
  markdownPath?: string;
  /** Breaks lines where the text does. */
  keepsLineEnds?: boolean;
  /** Loads the images that the browser can't load by itself. */
  loadImageBlob?: LoadImageBlob;
  onOpenHalvetUri?(uri: string): void;
}

/** The markdown adapter for documents that refer to other resources by `halvet://` URIs and relative paths. */
export function contextMarkdownAdapter(options: ContextMarkdownOptions = {}): AdapterFactory {
  return (context) => {
    let images = new MarkdownImages(options.loadImageBlob);
    const inner = markdownAdapter({
      allowedLinkProtocols: ['halvet'],
      // Only pages that a model wrote have versions.
      trustsImages: async () => false,
      rendererProps: {
        parsing: { breaks: options.keepsLineEnds ?? false },
        imageOptions: { processSrcBeforeLoad: (src) => images.addressOf(src) },
      },
      onLinkClick(event, { url = '' }) {
        event.preventDefault();
        followLink(event.currentTarget, url, options);
      },
    })(context);
    return {
      ...inner,
      async prepare() {
        images = new MarkdownImages(options.loadImageBlob);
        return images;
      },
      disposePrepared: (prepared: MarkdownImages) => prepared.release(),
    };
  };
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

function findHeading(link: Element, slug: string): Element | undefined {
  const root = link.closest('[data-markdown-root]');
  const headings = [...(root?.querySelectorAll('h1, h2, h3, h4, h5, h6') ?? [])];
  return (
    headings.find((heading) => headingSlug(heading.textContent) === slug) ??
    headings.find((heading) => isSameButForHyphens(headingSlug(heading.textContent), slug))
  );
}
