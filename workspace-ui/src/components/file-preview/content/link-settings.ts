import { isSameButForHyphens } from '@agent-ui/file-viewer/viewers/context-markdown/heading-slug';
import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import type { SourcePart } from '../model/preview-source';
import type { ViewerSettings } from '../model/viewer-settings';

/**
 * Decides what a click on a markdown link does. With `localAnchors`, a `#` link scrolls within the panel. Where
 * only a part is shown, `openUri` gets a link to the rest, and scrolls there once it arrives.
 */
export function linkSettings(
  localAnchors: boolean,
  openUri?: (url: string) => unknown,
  part?: SourcePart,
): Pick<ViewerSettings, 'directoryLinks' | 'onLinkClick'> {
  if (!localAnchors && !openUri) return {};
  const mode = openUri ? 'resources' : 'anchors';
  return {
    directoryLinks: localAnchors ? mode : undefined,
    onLinkClick({ target }, { url }) {
      const link = url.trim();
      if (!localAnchors || !link.startsWith('#')) openUri?.(url);
      else if (target instanceof Element) {
        const isFound = scrollToFragment(target, decodeUriSegment(link.slice(1)));
        if (!isFound && part?.rest) openUri?.(url);
      }
    },
  };
}

function scrollToFragment(link: Element, fragment: string): boolean {
  const candidates = [...(link.closest('.kx-file-preview__body')?.querySelectorAll('[id]') ?? [])];
  const generatedId = `user-content-${fragment}`;
  const target =
    candidates.find(({ id }) => id === fragment || id === generatedId) ??
    candidates.find(({ id }) => isSameButForHyphens(id, generatedId));
  target?.scrollIntoView({ block: 'start' });
  return target !== undefined;
}
