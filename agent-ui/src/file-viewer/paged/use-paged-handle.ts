import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect } from 'react';
import type { PageState } from '../viewer-handle';
import type { ContentViewerProps } from '../viewer-props';
import type { PageZoom } from './use-page-zoom';

export type ToolbarLink = Pick<ContentViewerProps, 'registerHandle' | 'onViewerStateChange'>;

interface PagedControls {
  page: PageState;
  goTo(page: number): void;
  zoom: PageZoom;
}

/** Offers paging and zooming to the toolbar, from the moment that the document has pages. */
export function usePagedHandle(
  { registerHandle, onViewerStateChange }: ToolbarLink,
  controls: PagedControls,
) {
  const latest = useStableCallback(() => controls);
  const { current, total } = controls.page;
  const { value, min, max, fit } = controls.zoom.state;
  const hasPages = total > 0;

  useEffect(() => {
    if (hasPages) onViewerStateChange({ page: { current, total }, zoom: { value, min, max, fit } });
  }, [onViewerStateChange, hasPages, current, total, value, min, max, fit]);

  useEffect(() => {
    if (!hasPages) return;
    const turn = (step: number) => latest().goTo(latest().page.current + step);
    registerHandle({
      page: {
        goTo: (page) => latest().goTo(page),
        next: () => turn(1),
        prev: () => turn(-1),
        getState: () => latest().page,
      },
      zoom: {
        zoomIn: () => latest().zoom.zoomIn(),
        zoomOut: () => latest().zoom.zoomOut(),
        zoomTo: (scale) => latest().zoom.zoomTo(scale),
        fitContainer: () => latest().zoom.fitContainer(),
        fitWidth: () => latest().zoom.fitWidth(),
        reset: () => latest().zoom.reset(),
        getState: () => latest().zoom.state,
      },
    });
    return () => {
      registerHandle(null);
      onViewerStateChange({ page: undefined, zoom: undefined });
    };
  }, [registerHandle, onViewerStateChange, hasPages, latest]);
}
