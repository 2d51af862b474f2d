import { type FileSizeOptions, MIB } from '@agent-ui/file-viewer/admission/size-limits';
import { createSizePolicy } from '@agent-ui/file-viewer/admission/size-policy';
import { viewerTranslator } from '@agent-ui/file-viewer/config/viewer-labels';
import type { AdapterFactory, ViewModeOption } from '@agent-ui/file-viewer/viewer-adapter';
import type { JsonViewerOptions } from '@agent-ui/file-viewer/viewers/json/json-viewer';
import { ensureGrammar } from '@agent-ui/syntax/ensure-grammar';

interface TextAdapterOptions {
  fileSize?: FileSizeOptions;
  showLineNumbers?: boolean;
  wrap?: boolean;
}

interface JsonAdapterOptions extends JsonViewerOptions {
  fileSize?: FileSizeOptions;
  /** Without it everything starts expanded. */
  defaultExpandDepth?: number;
}

const PARTIAL_BYTES = 2 * MIB;
const PARTIAL_LINES = 10_000;

const JSON_TYPES = {
  'application/json': 'json',
  'application/jsonl': 'jsonl',
  'application/x-ndjson': 'jsonl',
};
const HTML_TYPES = { 'text/html': 'html', 'application/xhtml+xml': 'html' };

export function createTextAdapter(options: TextAdapterOptions = {}): AdapterFactory {
  const { fileSize, showLineNumbers = true, wrap = false } = options;
  const extensions = ['txt', 'text', 'log'];
  const limits = { softBytes: 8 * MIB, hardBytes: 32 * MIB };
  const partial = { bytes: PARTIAL_BYTES, lines: PARTIAL_LINES };
  const { assess } = createSizePolicy(extensions, limits, fileSize, partial, { 'text/plain': 'txt' });
  return ({ emitSelection, locale }) => ({
    name: 'text',
    mode: 'content-based',
    match: { extensions, fileTypes: ['text'], mimeTypes: ['text/plain'] },
    supportedViewModes: [sourceMode(locale)],
    assess,
    async load() {
      const { createTextViewerComponent } = await import('@agent-ui/file-viewer/viewers/text/text-viewer');
      return { Component: createTextViewerComponent({ showLineNumbers, wrap }, emitSelection) };
    },
  });
}

export function createJsonAdapter(options: JsonAdapterOptions = {}): AdapterFactory {
  const { fileSize, defaultExpandDepth } = options;
  const extensions = ['json', 'jsonl'];
  const { assess } = createSizePolicy(
    extensions,
    { softBytes: 4 * MIB, hardBytes: 16 * MIB },
    fileSize,
    ({ fileType }, extension) =>
      [fileType, extension].includes('jsonl')
        ? { bytes: PARTIAL_BYTES, records: PARTIAL_LINES }
        : { bytes: PARTIAL_BYTES },
    JSON_TYPES,
  );
  return ({ emitSelection, locale }) => ({
    name: 'json',
    mode: 'content-based',
    match: { extensions, fileTypes: extensions, mimeTypes: Object.keys(JSON_TYPES) },
    supportedViewModes: [previewMode(locale), sourceMode(locale)],
    assess,
    async load({ signal }) {
      signal.throwIfAborted();
      const [{ createJsonViewerComponent }] = await Promise.all([
        import('@agent-ui/file-viewer/viewers/json/json-viewer'),
        ensureGrammar('json'),
      ]);
      signal.throwIfAborted();
      return { Component: createJsonViewerComponent(defaultExpandDepth, emitSelection, options) };
    },
  });
}

export function createHtmlAdapter({ fileSize }: { fileSize?: FileSizeOptions } = {}): AdapterFactory {
  const extensions = ['html', 'htm'];
  const limits = { softBytes: 4 * MIB, hardBytes: 12 * MIB };
  const { assess } = createSizePolicy(extensions, limits, fileSize, undefined, HTML_TYPES);
  return ({ emitSelection, locale }) => ({
    name: 'html',
    mode: 'content-based',
    match: { extensions, fileTypes: ['html'], mimeTypes: Object.keys(HTML_TYPES), sniff: isHtmlHead },
    supportedViewModes: [previewMode(locale), sourceMode(locale)],
    assess,
    async load({ signal }) {
      signal.throwIfAborted();
      const [{ createHtmlViewerComponent }] = await Promise.all([
        import('@agent-ui/file-viewer/viewers/html/html-viewer'),
        ensureGrammar('markup'),
      ]);
      signal.throwIfAborted();
      return { Component: createHtmlViewerComponent(emitSelection) };
    },
  });
}

const isHtmlHead = (head: Uint8Array): boolean =>
  /^\s*<(!doctype\s+html|(html|head|body)[\s>])/i.test(String.fromCharCode(...head.subarray(0, 512)));

function previewMode(locale: string): ViewModeOption {
  return { value: 'preview', label: viewerTranslator(locale)('toolbar.viewPreview') };
}

function sourceMode(locale: string): ViewModeOption {
  return { value: 'source', label: viewerTranslator(locale)('toolbar.viewSource') };
}
