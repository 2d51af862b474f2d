/*
 * Renders the elements that pdf.js draws into and connects the resulting view with the minimap,
 * the annotations and the text selection. The viewport element is handed to usePdfView, and the
 * other parts build on the view that comes back. Until there is one, no minimap is shown and a
 * selected range yields null. The library's styles are imported as text, so that they can be
 * rewritten before they are rendered within the stage.
 */
import '../../paged/paged-viewer.css';
import './pdf-viewer.css';
import libraryStyles from 'pdfjs-dist/legacy/web/pdf_viewer.css?raw';
import { useState } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { type PagedViewerOptions, resolvePagedOptions } from '../../paged/paged-options';
import { useRangeSelection } from '../../paged/use-range-selection';
import type { ContentViewerProps } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import { PdfPageMinimap } from './pdf-page-minimap';
import { describePdfSelection } from './pdf-page-text';
import { usePdfAnnotations } from './use-pdf-annotations';
import { usePdfView } from './use-pdf-view';

interface PdfViewerProps {
  viewer: ContentViewerProps;
  options: PagedViewerOptions;
  emitSelection?: EmitSelection;
}

// The library styles the root element and common names such as `.dialog`. This confines it to the stage,
// and removes its pictures, which we don't ship.
const SCOPED_STYLES = `@scope { ${libraryStyles.replaceAll(':root', ':scope').replace(/url\("?images\/[^)]*\)/g, 'none')} }`;

/**
 * The options are resolved once, so all renders share the same object. Call this outside rendering
 * and keep the result, since a new component type would make React mount the viewer again.
 */
export function createPdfViewerComponent(given: Partial<PagedViewerOptions>, emitSelection?: EmitSelection) {
  const options = resolvePagedOptions(given, 'continuous');
  return (viewer: ContentViewerProps) => (
    <PdfViewer viewer={viewer} options={options} emitSelection={emitSelection} />
  );
}

function PdfViewer({ viewer, options, emitSelection }: PdfViewerProps) {
  const block = `${useViewerPrefix()}-pdf`;
  // State instead of a plain ref, because setting it causes another render. Without that, the
  // hooks below would keep the null of the first render.
  const [viewport, setViewport] = useState<HTMLDivElement | null>(null);
  const view = usePdfView(viewport, viewer, options);
  usePdfAnnotations(view, viewer.annotations);
  useRangeSelection(viewport, emitSelection, (range) =>
    view ? describePdfSelection(range, view.viewer) : null,
  );

  // The innermost `pdfViewer` element must remain the first child of the viewport: pdf.js takes it
  // as the parent of its pages. React renders it without children and so leaves those pages alone.
  return (
    <section
      className={block}
      aria-label={viewer.fileName}
      data-file-viewer-pdf
      data-page-flow={options.pageFlow}
      data-minimap={options.showMinimap || undefined}
      data-document-backdrop={options.documentBackdrop}
      data-theme={viewer.theme}
    >
      <div className={`${block}__content`}>
        {options.showMinimap && view && <PdfPageMinimap view={view} locale={viewer.locale} />}
        <div className={`${block}__stage`} style={{ colorScheme: viewer.theme }}>
          <style>{SCOPED_STYLES}</style>
          <div ref={setViewport} className={`${block}__viewport`} data-page-flow={options.pageFlow}>
            <div className="pdfViewer" />
          </div>
        </div>
      </div>
    </section>
  );
}
