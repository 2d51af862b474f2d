export type MarkdownCopy = typeof defaultMarkdownCopy;

/** The English texts of the markdown renderer. Pass them as `translate` in the English interface. */
export const defaultMarkdownCopy = {
  copyTitle: 'Copy',
  copiedTitle: 'Copied',
  expandTitle: 'Expand',
  collapseTitle: 'Collapse',
  mermaidLoadingText: 'Rendering diagram…',
  mermaidUpdatingText: 'Updating diagram…',
  mermaidErrorText: 'Unable to render diagram',
  mermaidDiagramTitle: 'Diagram',
  mermaidSourceTitle: 'Source',
  mermaidZoomInTitle: 'Zoom in',
  mermaidZoomOutTitle: 'Zoom out',
  mermaidZoomResetTitle: 'Reset zoom',
  mermaidDownloadTitle: 'Download PNG',
  mermaidCopyTitle: 'Copy source',
  mermaidCopiedTitle: 'Copied',
  mermaidDownloadErrorText: 'Unable to download diagram',
  codeBarLoadingText: 'Running',
  codeBarExpandedFinishedText: 'Hide Detail',
  codeBarUnExpandFinishedText: 'Show Detail',
};
