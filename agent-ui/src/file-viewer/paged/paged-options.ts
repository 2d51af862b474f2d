export type InitialFit = 'fit-page' | 'fit-width';

/** The options of the PDF, Word and PowerPoint viewers. `Single` names the flow that shows one page at a time. */
export interface PagedViewerOptions<Single extends string = 'page'> {
  /** Pages lie on a backdrop, with a margin around them. */
  documentBackdrop: boolean;
  initialFit: InitialFit;
  pageFlow: 'continuous' | Single;
  /** Applies to the continuous flow only. */
  showMinimap: boolean;
}

export function resolvePagedOptions<Single extends string>(
  options: Partial<PagedViewerOptions<Single>>,
  defaultFlow: 'continuous' | Single,
): PagedViewerOptions<Single> {
  const pageFlow = options.pageFlow ?? defaultFlow;
  return {
    documentBackdrop: options.documentBackdrop ?? true,
    initialFit: options.initialFit === 'fit-width' ? 'fit-width' : 'fit-page',
    pageFlow,
    showMinimap: Boolean(options.showMinimap) && pageFlow === 'continuous',
  };
}
