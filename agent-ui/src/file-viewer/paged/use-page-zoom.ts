import { clamp } from '@ui-base/numbers/clamp';
import { useState } from 'react';
import type { ViewerHandle, ZoomState } from '../viewer-handle';
import { FIT_NAMES, fitScale, type Size } from './fit-scale';
import type { InitialFit, PagedViewerOptions } from './paged-options';
import { useInnerSize } from './use-inner-size';

interface PageZoomInput {
  viewport: HTMLElement | null;
  /** The unscaled size of the page that is fitted. */
  page: Size | undefined;
  options: PagedViewerOptions<string>;
  maxZoom: number;
  /** How far `fit-page` may enlarge a page. */
  maxPageFit?: number;
}

export type PageZoom = Omit<Required<NonNullable<ViewerHandle['zoom']>>, 'getState'> & { state: ZoomState };

const MIN_ZOOM = 0.1;
const STEP = 0.1;

/** The zoom of a paged document. It follows the viewport's size until the user chooses a scale. */
export function usePageZoom({
  viewport,
  page,
  options,
  maxZoom,
  maxPageFit = maxZoom,
}: PageZoomInput): PageZoom {
  const room = useInnerSize(viewport);
  const [chosen, setChosen] = useState<number>();

  const fitted = (fit: InitialFit) => {
    if (!page?.width || !page.height || !room) return 1;
    const exact = fitScale(fit, page, room);
    const scale = options.documentBackdrop ? Math.floor(exact * 100) / 100 : exact;
    return clamp(scale, MIN_ZOOM, fit === 'fit-page' ? maxPageFit : maxZoom);
  };
  const value = chosen ?? fitted(options.initialFit);
  const zoomTo = (scale: number) => {
    if (Number.isFinite(scale)) setChosen(clamp(scale, MIN_ZOOM, maxZoom));
  };
  const stepBy = (step: number) => zoomTo(Math.round((value + step) * 100) / 100);
  const followFit = () => setChosen(undefined);

  return {
    state: { value, min: MIN_ZOOM, max: maxZoom, fit: chosen ? 'none' : FIT_NAMES[options.initialFit] },
    zoomIn: () => stepBy(STEP),
    zoomOut: () => stepBy(-STEP),
    zoomTo,
    fitWidth: () => zoomTo(fitted('fit-width')),
    fitContainer: followFit,
    reset: followFit,
  };
}
