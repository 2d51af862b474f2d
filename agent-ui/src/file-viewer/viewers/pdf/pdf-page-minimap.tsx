/*
 * Connects a PDF view to the shared page minimap and draws the thumbnails that the minimap asks
 * for. The current page and the page sizes come from the view's stores, and choosing an item goes
 * back through the view's goTo. The minimap counts pages from 0 and the view from 1, hence the
 * additions of 1.
 */
import { useObservable } from '@ui-base/state/use-observable';
import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { useEffect, useRef } from 'react';
import { PageMinimap } from '../../minimap/page-minimap';
import type { PdfView } from './pdf-view';

const MAX_THUMBNAIL_WIDTH = 250;

export function PdfPageMinimap({ view, locale }: { view: PdfView; locale: string }) {
  const { current } = useObservable(view.page);
  const sizes = useObservable(view.pageSizes);
  return (
    <PageMinimap
      current={current}
      items={sizes.map(({ width, height }, key) => ({ key, aspectRatio: width / height }))}
      locale={locale}
      onSelect={(index) => view.goTo(index + 1)}
      renderPreview={(index) => <PdfPageThumbnail pdf={view.document} pageNumber={index + 1} />}
    />
  );
}

function PdfPageThumbnail({ pdf, pageNumber }: { pdf: PDFDocumentProxy; pageNumber: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    const drawing = new AbortController();
    // A thumbnail that fails or is cancelled stays blank.
    drawThumbnail(pdf, pageNumber, canvas.current!, drawing.signal).catch(() => {});
    return () => drawing.abort();
  }, [pdf, pageNumber]);
  return <canvas ref={canvas} />;
}

async function drawThumbnail(
  pdf: PDFDocumentProxy,
  number: number,
  canvas: HTMLCanvasElement,
  signal: AbortSignal,
) {
  const page = await pdf.getPage(number);
  // The page may arrive after the thumbnail is gone. Without this check the drawing would start
  // anyway, because a listener added to an aborted signal is not called.
  signal.throwIfAborted();
  // Shrinks wide pages but does not enlarge narrow ones: a page 500 wide gets the scale 0.5, and
  // one 200 wide keeps 1.
  const scale = Math.min(1, MAX_THUMBNAIL_WIDTH / page.getViewport({ scale: 1 }).width);
  const viewport = page.getViewport({ scale });
  canvas.width = viewport.width;
  canvas.height = viewport.height;
  const task = page.render({ canvas, viewport });
  signal.addEventListener('abort', () => task.cancel());
  await task.promise;
}
