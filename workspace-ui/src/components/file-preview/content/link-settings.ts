import { isSameButForHyphens } from '@agent-ui/file-viewer/viewers/context-markdown/heading-slug';
import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import type { ViewerSettings } from '../model/viewer-settings';

/** Decides what a click on a markdown link does. With `localAnchors`, a `#` link scrolls within the panel. */
export function linkSettings(
  localAnchors: boolean,
  openUri?: (url: string) => unknown,
): Pick<ViewerSettings, 'directoryLinks' | 'onLinkClick'> {
  if (!localAnchors && !openUri) return {};
  const mode = openUri ? 'resources' : 'anchors';
  return {
    directoryLinks: localAnchors ? mode : undefined,
    onLinkClick({ target }, { url }) {
      const link = url.trim();
      if (!localAnchors || !link.startsWith('#')) openUri?.(url);
      else if (target instanceof Element) scrollToFragment(target, decodeUriSegment(link.slice(1)));
    },
  };
}

function scrollToFragment(link: Element, fragment: string): void {
  const candidates = [...(link.closest('.kx-file-preview__body')?.querySelectorAll('[id]') ?? [])];
  const generatedId = `user-content-${fragment}`;
  const target =
    candidates.find(({ id }) => id === fragment || id === generatedId) ??
    candidates.find(({ id }) => isSameButForHyphens(id, generatedId));
  target?.scrollIntoView({ block: 'start' });
}
