import { ensureGrammar } from '../../../syntax/ensure-grammar';
import { MIB } from '../../admission/size-limits';
import { createSizePolicy } from '../../admission/size-policy';
import { viewerTranslator } from '../../config/viewer-labels';
import type { AdapterFactory } from '../../viewer-adapter';
import type { MarkdownViewerOptions } from './markdown-options';

const EXTENSIONS = ['md', 'markdown'];
const MIME_EXTENSIONS = { 'text/markdown': 'md', 'text/x-markdown': 'markdown' };

export function markdownAdapter(options: MarkdownViewerOptions = {}): AdapterFactory {
  const limits = { softBytes: 4 * MIB, hardBytes: 16 * MIB };
  const { assess } = createSizePolicy(EXTENSIONS, limits, options.fileSize, undefined, MIME_EXTENSIONS);
  return ({ emitSelection, locale }) => ({
    name: 'markdown',
    mode: 'content-based',
    match: { extensions: EXTENSIONS, fileTypes: ['markdown'], mimeTypes: Object.keys(MIME_EXTENSIONS) },
    assess,
    supportedViewModes: [
      { value: 'preview', label: viewerTranslator(locale)('toolbar.viewPreview') },
      { value: 'source', label: viewerTranslator(locale)('toolbar.viewSource') },
    ],
    async load({ signal }) {
      signal.throwIfAborted();
      const [viewer] = await Promise.all([import('./markdown-viewer'), ensureGrammar('markdown')]);
      signal.throwIfAborted();
      return { Component: viewer.createMarkdownViewerComponent(options, emitSelection) };
    },
  });
}
