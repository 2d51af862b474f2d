import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';
import type { PreviewSource } from '@workspace-ui/components/file-preview/model/preview-source';
import type { FilePreviewHandle } from '@workspace-ui/components/file-preview/model/preview-tab';
import { type RefObject, useEffect, useEffectEvent } from 'react';
import { findLine, hasLinesInSourceOnly, lineOfAnchor } from './line-anchor';
import { isBehindPart } from './use-missing-line';

interface AnchorScrollOptions {
  /** The id of an element, or a line. */
  anchor: string | undefined;
  /** The file that is shown. */
  source: PreviewSource | undefined;
  panelRef: RefObject<FilePreviewHandle | null>;
  /** The place was found, or is no longer wanted. */
  onSettled(): void;
}

const CURRENT_LAYER = '.kx-file-preview__body [data-kx-preview-layer="current"]';
const HIDDEN = '[aria-hidden="true"], .kx-file-preview__layer--hidden';
const RENDERED_MARKDOWN = '[data-markdown-root]:not([aria-busy])';

/** Scrolls to the anchor as soon as the preview has rendered it, which may be with the rest of a long file. */
export function useAnchorScroll(
  containerRef: RefObject<HTMLElement | null>,
  { anchor, source, panelRef, onSettled }: AnchorScrollOptions,
): void {
  const announce = useEffectEvent(onSettled);

  /** Returns true once the place is reached. */
  const reach = useEffectEvent((layer: Element, wanted: string): boolean => {
    const line = lineOfAnchor(wanted);
    if (line !== undefined) return reachLine(layer, line);
    const id = decodeUriSegment(wanted);
    const target = [...layer.querySelectorAll('[id]')].find(
      (element) => element.id === id || element.id === `user-content-${id}`,
    );
    if (!target || target.closest(HIDDEN)) return false;
    target.scrollIntoView({ block: 'start' });
    return true;
  });

  const reachLine = (layer: Element, line: number): boolean => {
    const target = findLine(layer, line, source?.content);
    if (target) {
      if (target.closest(HIDDEN)) return false;
      target.scrollIntoView({ block: 'center' });
      // A group of rows draws them only now.
      return !target.matches('[data-first-line]');
    }
    if (isBehindPart(line, source?.part)) return false;
    const showLine = panelRef.current?.getViewerHandle()?.showLine;
    showLine?.(line);
    // Rendered markdown leaves out some lines, such as those of a comment.
    const isRendered = source?.part?.rest !== 'loading' && layer.querySelector(RENDERED_MARKDOWN) !== null;
    if (isRendered) panelRef.current?.showSource();
    return showLine !== undefined;
  };

  const showSourceIfNeeded = useEffectEvent((wanted: string) => {
    const isNeeded = lineOfAnchor(wanted) !== undefined && hasLinesInSourceOnly(source?.fileName ?? '');
    if (isNeeded) panelRef.current?.showSource();
    return source !== undefined && (!isNeeded || panelRef.current !== null);
  });

  useEffect(() => {
    const container = containerRef.current;
    if (!anchor || !container) return;
    let isViewChosen = false;
    const search = () => {
      // The panel's code may still be loading.
      if (!isViewChosen) isViewChosen = showSourceIfNeeded(anchor);
      const layer = container.querySelector(CURRENT_LAYER);
      if (!layer || !reach(layer, anchor)) return;
      observer.disconnect();
      announce();
    };
    const observer = new MutationObserver(search);
    observer.observe(container, { subtree: true, childList: true, attributes: true });
    // A user who scrolls meanwhile has found another place to read.
    const ended = new AbortController();
    container.addEventListener('wheel', announce, { passive: true, signal: ended.signal });
    search();
    return () => {
      observer.disconnect();
      ended.abort();
    };
  }, [containerRef, anchor]);
}
