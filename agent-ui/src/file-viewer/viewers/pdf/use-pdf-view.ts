import { isAbortError } from '@shared/thrown-values';
import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { useEffect, useState } from 'react';
import type { PagedViewerOptions } from '../../paged/paged-options';
import { useRendererLoading } from '../../use-renderer-loading';
import type { ContentViewerProps } from '../../viewer-props';
import { classifyPdfError, openPdf } from './open-pdf';
import { PdfView } from './pdf-view';

/** Opens the file in `container` and connects the view to the toolbar. */
export function usePdfView(
  container: HTMLDivElement | null,
  viewer: ContentViewerProps,
  options: PagedViewerOptions,
) {
  const { content, fallbackToDownload, reportError, registerHandle, onViewerStateChange } = viewer;
  const [view, setView] = useState<PdfView>();
  useRendererLoading(viewer.onLoadingChange, !view);

  useEffect(() => {
    if (!container) return;
    const shown = new AbortController();
    const opened = new AbortController();
    const show = async () => {
      const pdf = await openPdf(await content.getArrayBuffer(), opened.signal);
      const language = await languageOf(pdf);
      shown.signal.throwIfAborted();
      // Under the application's language, the selectable text would be narrower than the drawn text.
      container.lang = language;
      const next = new PdfView(container, pdf, options, shown.signal);
      await next.firstPageDrawn;
      if (!shown.signal.aborted) setView(next);
    };
    show().catch((error) => {
      if (shown.signal.aborted || isAbortError(error)) return;
      const reason = classifyPdfError(error);
      if (reason) fallbackToDownload(reason);
      else reportError(error);
    });
    return () => {
      // The view goes first, so that it asks nothing more of a closed document.
      shown.abort();
      opened.abort();
      setView(undefined);
    };
  }, [container, content, options, fallbackToDownload, reportError]);

  useEffect(() => {
    if (!view) return;
    const report = () =>
      onViewerStateChange({
        page: view.page.getSnapshot(),
        zoom: view.zoom.getState(),
        search: view.search.getState(),
      });
    const subscriptions = [view.page, view.zoom.state, view.search.state].map((store) =>
      store.subscribe(report),
    );
    registerHandle(view.handle);
    report();
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      registerHandle(null);
    };
  }, [view, registerHandle, onViewerStateChange]);

  return view;
}

async function languageOf(pdf: PDFDocumentProxy): Promise<string> {
  const metadata = await pdf.getMetadata().catch(() => undefined);
  return (metadata?.info as { Language?: string | null } | undefined)?.Language ?? '';
}
