/*
 * Describes source code files to the preview: how they are recognised, which sizes are admitted
 * and how their viewer is loaded. The outer function takes the host's options and fixes the size
 * policy; the factory it returns adds locale and selection callback. `load` then binds those
 * options to the viewer component.
 */
import { ensureGrammar } from '../../../syntax/ensure-grammar';
import { type FileSizeOptions, MIB } from '../../admission/size-limits';
import { createSizePolicy } from '../../admission/size-policy';
import { viewerTranslator } from '../../config/viewer-labels';
import type { AdapterFactory } from '../../viewer-adapter';
import { codeLanguageExtensions, codeLanguageForFileName } from './code-languages';

export interface CodeAdapterOptions {
  fileSize?: FileSizeOptions;
  showLineNumbers?: boolean;
}

/**
 * The keys are the MIME types that the adapter matches, while the size policy receives the whole
 * map.
 */
const MIME_EXTENSIONS = {
  'application/javascript': 'js',
  'application/typescript': 'ts',
  'application/xml': 'xml',
  'application/yaml': 'yaml',
  'text/javascript': 'js',
  'text/xml': 'xml',
  'text/x-python': 'py',
  'text/yaml': 'yaml',
};

export function codeAdapter({ fileSize, showLineNumbers = true }: CodeAdapterOptions = {}): AdapterFactory {
  const { assess } = createSizePolicy(
    codeLanguageExtensions,
    { softBytes: 4 * MIB, hardBytes: 16 * MIB },
    fileSize,
    { bytes: 2 * MIB, lines: 10_000 },
    MIME_EXTENSIONS,
  );
  return ({ emitSelection, locale }) => ({
    name: 'code',
    mode: 'content-based',
    match: {
      extensions: codeLanguageExtensions,
      fileTypes: ['code', 'xml'],
      mimeTypes: Object.keys(MIME_EXTENSIONS),
      sniff: looksLikeXml,
    },
    assess,
    supportedViewModes: [{ value: 'source', label: viewerTranslator(locale)('toolbar.viewSource') }],
    async load({ fileName, signal }) {
      signal.throwIfAborted();
      // The viewer colours its first lines synchronously while rendering, so the grammar must be
      // there before the component is handed over.
      const [viewer] = await Promise.all([
        import('./code-viewer'),
        ensureGrammar(codeLanguageForFileName(fileName)),
      ]);
      // A running import can't be cancelled, so an abort during the wait shows only here.
      signal.throwIfAborted();
      return { Component: viewer.createCodeViewerComponent({ showLineNumbers }, emitSelection) };
    },
  });
}

/**
 * Accepts an XML declaration or a complete tag name after optional white space: `<note>` and `<a:b
 * ` match, `<!DOCTYPE` and `<3` don't.
 */
function looksLikeXml(head: Uint8Array): boolean {
  // The decoder drops a byte-order mark.
  return /^\s*<(\?xml|[a-z][\w:-]*[\s>/])/i.test(new TextDecoder().decode(head.subarray(0, 256)));
}
