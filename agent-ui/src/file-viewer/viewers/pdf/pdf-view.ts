import { clamp } from '@ui-base/numbers/clamp';
import { ValueStore } from '@ui-base/state/value-store';
// The library comes first, because its viewer expects it in a global variable.
import { AnnotationEditorType, AnnotationMode, type PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import {
  EventBus,
  PDFFindController,
  PDFLinkService,
  PDFSinglePageViewer,
  PDFViewer,
} from 'pdfjs-dist/legacy/web/pdf_viewer.mjs';
import { openExternalLink, safeLinkTarget } from '../../paged/disarm-content';
import type { Size } from '../../paged/fit-scale';
import type { PagedViewerOptions } from '../../paged/paged-options';
import type { PageState, ViewerHandle } from '../../viewer-handle';
import { PdfSearch } from './pdf-search';
import { PdfZoom, pageSizes } from './pdf-zoom';

// pdf.js appends the file name of a note's icon to this, where it becomes a fragment.
const NOTE_ICON = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><path d="M1.5 2.5h13v9H8l-3 3v-3H1.5z" fill="gold" stroke="goldenrod"/></svg>',
)}#`;

/** Shows an opened document with the viewer of pdf.js, until `signal` aborts. */
export class PdfView {
  readonly document: PDFDocumentProxy;
  readonly viewer: PDFViewer;
  readonly page: ValueStore<PageState>;
  readonly pageSizes = new ValueStore<Size[]>([]);
  readonly zoom: PdfZoom;
  readonly search: PdfSearch;
  /** Resolves when the first page is drawn, and rejects if it cannot be read. */
  readonly firstPageDrawn: Promise<unknown>;

  constructor(
    container: HTMLDivElement,
    pdf: PDFDocumentProxy,
    options: PagedViewerOptions,
    signal: AbortSignal,
  ) {
    const eventBus = new EventBus();
    const linkService = new ExternalLinks({ eventBus, ignoreDestinationZoom: true });
    const Viewer = options.pageFlow === 'page' ? PDFSinglePageViewer : PDFViewer;
    const settings = {
      container,
      eventBus,
      linkService,
      findController: new PDFFindController({ eventBus, linkService, updateMatchesCountOnProgress: false }),
      // Forms are drawn with their values, but cannot be filled in.
      annotationMode: AnnotationMode.ENABLE,
      annotationEditorMode: AnnotationEditorType.DISABLE,
      imageResourcesPath: NOTE_ICON,
      removePageBorders: true,
      abortSignal: signal,
    };
    const viewer = new Viewer(settings);
    const total = pdf.numPages;
    this.document = pdf;
    this.viewer = viewer;
    this.page = new ValueStore({ current: 1, total });
    this.zoom = new PdfZoom(viewer, options.initialFit, signal);
    this.search = new PdfSearch(eventBus);

    eventBus.on('pagechanging', () => this.page.set({ current: viewer.currentPageNumber, total }));
    for (const name of ['pagesinit', 'pagesloaded'])
      eventBus.on(name, () => this.pageSizes.set(pageSizes(viewer)));
    linkService.setViewer(viewer);
    linkService.setDocument(pdf);
    viewer.setDocument(pdf);
    this.firstPageDrawn = new Promise((resolve, reject) => {
      eventBus.on('pagerendered', resolve, { once: true });
      viewer.pagesPromise.catch(reject);
    });
    // Without a document, the viewer cancels its drawing and releases its canvases. Its types don't allow that.
    signal.addEventListener('abort', () => viewer.setDocument(null as unknown as PDFDocumentProxy));
  }

  readonly goTo = (page: number) => {
    const { pagesCount } = this.viewer;
    if (pagesCount > 0 && !Number.isNaN(page))
      this.viewer.currentPageNumber = clamp(Math.trunc(page), 1, pagesCount);
  };

  get handle(): ViewerHandle {
    const turn = (step: number) => this.goTo(this.viewer.currentPageNumber + step);
    return {
      getText: async () => (await this.viewer.getAllText()) ?? '',
      page: { goTo: this.goTo, next: () => turn(1), prev: () => turn(-1), getState: this.page.getSnapshot },
      zoom: this.zoom,
      search: this.search,
    };
  }
}

/** Opens web and mail links outside the application, and leaves all other links without a target. */
class ExternalLinks extends PDFLinkService {
  override addLinkAttributes(link: HTMLAnchorElement, url: string): void {
    const target = safeLinkTarget(url);
    if (!target) return;
    link.href = link.title = target;
    link.onclick = (event) => {
      event.preventDefault();
      openExternalLink(target);
    };
  }
}
