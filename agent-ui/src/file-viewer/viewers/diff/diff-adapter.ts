/*
 * Connects the patch parser and the diff view to the file viewer. A file is matched by its
 * extension, type or MIME type, or by its first bytes. The parser and the view are imported only
 * when `prepare` and `load` run, so registering the adapter stays cheap. All steps share one
 * options object in which the defaults are already filled in.
 */
import { type FileSizeOptions, MIB } from '../../admission/size-limits';
import { createSizePolicy } from '../../admission/size-policy';
import type { ContentResource } from '../../readers/content-resource';
import type { AdapterFactory } from '../../viewer-adapter';
import { diffLabels } from './diff-labels';
import type { DiffOptions } from './diff-options';
import { isPatchText } from './is-patch-text';
import type { DiffDocument } from './patch/diff-document';

export interface DiffAdapterOptions extends Partial<DiffOptions> {
  fileSize?: FileSizeOptions;
}

const EXTENSIONS = ['diff', 'patch'];
/**
 * The keys are the MIME types to match, and the size policy gets the whole mapping to extensions.
 */
const MIME_EXTENSIONS = { 'text/x-diff': 'diff', 'text/x-patch': 'patch' };
const LAYOUTS = ['unified', 'split'] as const;

export function diffAdapter({
  fileSize,
  defaultViewMode,
  intraline,
}: DiffAdapterOptions = {}): AdapterFactory {
  // `??` keeps an explicit `intraline: false`, which `||` would turn into `word`.
  const options: DiffOptions = {
    defaultViewMode: defaultViewMode ?? 'unified',
    intraline: intraline ?? 'word',
  };
  const limits = { softBytes: 2 * MIB, hardBytes: 16 * MIB };
  const { assess } = createSizePolicy(EXTENSIONS, limits, fileSize, undefined, MIME_EXTENSIONS);

  return ({ emitSelection, locale }) => ({
    name: 'diff',
    mode: 'content-based',
    match: {
      extensions: EXTENSIONS,
      fileTypes: ['diff'],
      mimeTypes: Object.keys(MIME_EXTENSIONS),
      sniff: isPatchText,
    },
    assess,
    async load({ signal }) {
      const { createDiffViewerComponent } = await import('./view/diff-viewer');
      // An import can't be cancelled, so the signal is checked once it has finished.
      signal.throwIfAborted();
      return { Component: createDiffViewerComponent(options, emitSelection) };
    },
    async prepare(content: ContentResource, context) {
      const { prepareDiff } = await import('./patch/prepare-diff');
      // Checked before the parse starts, so an aborted request doesn't parse a large patch.
      context.signal.throwIfAborted();
      return prepareDiff(content, context, options);
    },
    disposePrepared: (diff: DiffDocument) => diff.presentations.clear(),
    getDefaultViewMode: () => options.defaultViewMode,
    supportedViewModes: LAYOUTS.map((value) => ({ value, label: diffLabels(locale)[value] })),
    resolveToolbarCapabilities: () => ({ page: false, zoom: false }),
    // Options may come from untyped code, so they are checked at run time. Omitted ones pass,
    // since their defaults are already set.
    validate() {
      if (!LAYOUTS.includes(options.defaultViewMode)) throw new TypeError('Invalid diff view mode');
      if (!['word', 'character', false].includes(options.intraline))
        throw new TypeError('Invalid intraline mode');
    },
  });
}

/** The adapter list of the views that compare two versions of a file. */
export const versionDiffAdapters: AdapterFactory[] = [diffAdapter({ defaultViewMode: 'unified' })];
