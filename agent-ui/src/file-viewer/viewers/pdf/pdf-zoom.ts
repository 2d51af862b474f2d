import { clamp } from '@ui-base/numbers/clamp';
import { ValueStore } from '@ui-base/state/value-store';
import { TouchManager } from 'pdfjs-dist/legacy/build/pdf.mjs';
import type { PDFViewer } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs';
import { FIT_NAMES, fitScale, innerSize, type Size } from '../../paged/fit-scale';
import type { InitialFit } from '../../paged/paged-options';
import type { ZoomState } from '../../viewer-handle';

const MIN_ZOOM = 0.1;
const MAX_ZOOM = 4;
// Our zoom is pixels per page unit. pdf.js draws a unit as 4/3 pixels at its scale 1.
const SCALE_PER_ZOOM = 3 / 4;
// While the size or the wheel keeps changing, the drawn pages are only stretched.
const SETTLE_MS = 150;

/** The zoom of a PDF view: fits that follow the viewport, steps, and Ctrl with the wheel or a pinch. */
export class PdfZoom {
  readonly state = new ValueStore<ZoomState>({ value: 1, min: MIN_ZOOM, max: MAX_ZOOM, fit: 'none' });
  readonly #viewer: PDFViewer;
  readonly #initialFit: InitialFit;
  #fit: InitialFit | undefined;

  constructor(viewer: PDFViewer, initialFit: InitialFit, signal: AbortSignal) {
    this.#viewer = viewer;
    this.#initialFit = this.#fit = initialFit;
    viewer.eventBus.on('pagesinit', this.#refit);
    // Until then, every page is taken to have the size of the first.
    viewer.eventBus.on('pagesloaded', this.#refit);
    viewer.container.addEventListener('wheel', this.#onWheel, { passive: false, signal });
    new TouchManager({ container: viewer.container, onPinching: this.#onPinch, signal });

    let timer: ReturnType<typeof setTimeout> | undefined;
    const observer = new ResizeObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(this.#refit, SETTLE_MS);
    });
    observer.observe(viewer.container);
    signal.addEventListener('abort', () => {
      observer.disconnect();
      clearTimeout(timer);
    });
  }

  readonly getState = () => this.state.getSnapshot();
  readonly zoomIn = () => this.zoomTo(this.getState().value + stepAt(this.getState().value));
  readonly zoomOut = () => this.zoomTo(this.getState().value - stepAt(this.getState().value));
  readonly fitContainer = () => this.#follow('fit-page');
  readonly fitWidth = () => this.#follow('fit-width');
  readonly reset = () => this.#follow(this.#initialFit);

  readonly zoomTo = (zoom: number) => {
    if (!Number.isFinite(zoom)) return;
    this.#fit = undefined;
    this.#apply(zoom);
  };

  #follow(fit: InitialFit): void {
    this.#fit = fit;
    this.#refit();
  }

  readonly #refit = () => {
    const room = innerSize(this.#viewer.container);
    if (!this.#fit || this.#viewer.pagesCount === 0 || room.width <= 0 || room.height <= 0) return;
    const sizes = pageSizes(this.#viewer);
    const largest = (side: keyof Size) => sizes.reduce((max, size) => Math.max(max, size[side]), 0);
    this.#apply(fitScale(this.#fit, { width: largest('width'), height: largest('height') }, room));
  };

  #apply(zoom: number): void {
    const { container } = this.#viewer;
    const isAtTop = container.scrollTop === 0;
    const value = Math.floor(clamp(zoom, MIN_ZOOM, MAX_ZOOM) * 1000 + 1e-6) / 1000;
    this.#viewer.currentScale = value * SCALE_PER_ZOOM;
    // pdf.js would scroll the margin above the first page out of view.
    if (isAtTop) container.scrollTop = 0;
    this.#report(value);
  }

  readonly #onWheel = (event: WheelEvent) => {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    this.#zoomAbout(event.clientX, event.clientY, Math.exp(-clamp(event.deltaY, -20, 20) / 100));
  };

  readonly #onPinch = ([x, y]: [number, number], previousDistance: number, distance: number) =>
    this.#zoomAbout(x, y, distance / previousDistance);

  #zoomAbout(clientX: number, clientY: number, factor: number): void {
    const { container, currentScale } = this.#viewer;
    const box = container.getBoundingClientRect();
    // pdf.js rounds its scale to hundredths. Our value stays exact, so that small steps add up.
    const value = clamp(this.getState().value * factor, MIN_ZOOM, MAX_ZOOM);
    this.#fit = undefined;
    this.#viewer.updateScale({
      scaleFactor: (value * SCALE_PER_ZOOM) / currentScale,
      origin: [clientX - box.x, clientY - box.y],
      drawingDelay: SETTLE_MS,
    });
    this.#report(value);
  }

  #report(value: number): void {
    this.state.set({ value, min: MIN_ZOOM, max: MAX_ZOOM, fit: this.#fit ? FIT_NAMES[this.#fit] : 'none' });
  }
}

/** Returns the size of each page as it is shown, that is rotated, in page units. */
export function pageSizes(viewer: PDFViewer): Size[] {
  return Array.from({ length: viewer.pagesCount }, (_, index) => {
    const { width, height, scale } = viewer.getPageView(index).viewport;
    return { width: width / scale, height: height / scale };
  });
}

function stepAt(zoom: number): number {
  if (zoom < 0.5) return 0.05;
  if (zoom < 1) return 0.1;
  return zoom < 2 ? 0.2 : 0.4;
}
