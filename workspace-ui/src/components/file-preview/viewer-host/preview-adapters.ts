import type { AdapterFactory } from '@agent-ui/file-viewer/viewer-adapter';
import { codeAdapter } from '@agent-ui/file-viewer/viewers/code/code-adapter';
import { diffAdapter } from '@agent-ui/file-viewer/viewers/diff/diff-adapter';
import { markdownAdapter } from '@agent-ui/file-viewer/viewers/markdown/markdown-adapter';
import {
  createPdfAdapter,
  createPowerPointAdapter,
  createTableAdapter,
  createWordAdapter,
} from '../adapters/document-adapters';
import { createImageAdapter, createMediaAdapter } from '../adapters/media-adapters';
import { refusingBinaryData } from '../adapters/refusing-binary-data';
import { createHtmlAdapter, createTextAdapter } from '../adapters/text-adapters';
import { createJsonPreviewAdapter } from '../json/json-preview-adapter';
import { type MarkdownHostOptions, previewMarkdownOptions } from '../markdown/preview-markdown-options';

export interface PreviewAdapterOptions extends MarkdownHostOptions {
  /** The file is a session's conversation record. */
  sessionMessages?: boolean;
}

/** Every kind of file that the panel shows. Content sniffers are tried in this order. */
export function createPreviewAdapters(options: PreviewAdapterOptions): AdapterFactory[] {
  const textAdapters = [
    codeAdapter({ showLineNumbers: true }),
    createTextAdapter(),
    createJsonPreviewAdapter(options.sessionMessages ?? false),
    markdownAdapter(previewMarkdownOptions(options)),
    createHtmlAdapter(),
  ];
  return [
    ...textAdapters.map(refusingBinaryData),
    createTableAdapter(),
    createPdfAdapter({ initialFit: 'fit-width' }),
    createWordAdapter({ initialFit: 'fit-width' }),
    // The panel has no page buttons, so scrolling is the only way past the first slide.
    createPowerPointAdapter({ initialFit: 'fit-width', pageFlow: 'continuous' }),
    createImageAdapter(),
    createMediaAdapter(),
    diffAdapter(),
  ];
}
