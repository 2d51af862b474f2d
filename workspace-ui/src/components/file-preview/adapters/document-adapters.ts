import { type FileSizeOptions, MIB } from '@agent-ui/file-viewer/admission/size-limits';
import { createSizePolicy } from '@agent-ui/file-viewer/admission/size-policy';
import { viewerTranslator } from '@agent-ui/file-viewer/config/viewer-labels';
import type { PagedViewerOptions } from '@agent-ui/file-viewer/paged/paged-options';
import type { ContentResource } from '@agent-ui/file-viewer/readers/content-resource';
import type { AdapterFactory } from '@agent-ui/file-viewer/viewer-adapter';
import { resolveTableExtension } from '@agent-ui/file-viewer/viewers/table/table-extension';

type PagedAdapterOptions<Single extends string = 'page'> = Partial<PagedViewerOptions<Single>> & {
  fileSize?: FileSizeOptions;
};

type WordViewMode = 'layout' | 'reading';

interface WordAdapterOptions extends PagedAdapterOptions {
  supportedViewModes?: readonly WordViewMode[];
  defaultViewMode?: WordViewMode;
}

const OFFICE = 'application/vnd.openxmlformats-officedocument';

export function createTableAdapter({ fileSize }: { fileSize?: FileSizeOptions } = {}): AdapterFactory {
  const extensions = ['csv', 'tsv', 'xlsx'];
  const mimeTypes = ['text/csv', 'text/tab-separated-values', `${OFFICE}.spreadsheetml.sheet`];
  const { assess } = createSizePolicy(
    extensions,
    { softBytes: 10 * MIB, hardBytes: 50 * MIB },
    fileSize,
    // A workbook is an archive, of which the first part is useless.
    (_, extension) =>
      extension === 'csv' || extension === 'tsv' ? { bytes: 4 * MIB, records: 10_000 } : undefined,
    undefined,
    resolveTableExtension,
  );
  return ({ emitSelection }) => ({
    name: 'table',
    mode: 'content-based',
    match: { extensions, fileTypes: ['table'], mimeTypes },
    resolveToolbarCapabilities: () => ({ page: false, search: true, zoom: true }),
    assess,
    async prepare(content: ContentResource, context) {
      const { prepareTable } = await import('@agent-ui/file-viewer/viewers/table/prepare-table');
      return prepareTable(content, context);
    },
    async load() {
      const { createTableViewerComponent } = await import('@agent-ui/file-viewer/viewers/table/table-viewer');
      return { Component: createTableViewerComponent(emitSelection) };
    },
  });
}

export function createPdfAdapter(options: PagedAdapterOptions = {}): AdapterFactory {
  const { match, assess } = singleFormat('pdf', 'application/pdf', [100, 200], options.fileSize);
  return ({ emitSelection }) => ({
    name: 'pdf',
    mode: 'content-based',
    match: { ...match, fileTypes: ['pdf'], sniff: isPdfHead },
    resolveToolbarCapabilities: ({ env }) => ({ page: true, search: true, zoom: !env.isMobile }),
    assess,
    async load() {
      const { createPdfViewerComponent } = await import('@agent-ui/file-viewer/viewers/pdf/pdf-viewer');
      return {
        Component: createPdfViewerComponent(pageLayout<'page'>(options, 'continuous'), emitSelection),
      };
    },
  });
}

export function createWordAdapter(options: WordAdapterOptions = {}): AdapterFactory {
  const { supportedViewModes: modes = ['layout', 'reading'], defaultViewMode = modes[0] ?? 'layout' } =
    options;
  const { match, assess } = singleFormat(
    'docx',
    `${OFFICE}.wordprocessingml.document`,
    [40, 100],
    options.fileSize,
  );
  return ({ emitSelection, locale }) => ({
    name: 'word',
    mode: 'content-based',
    match: { ...match, fileTypes: ['word'] },
    supportedViewModes: modes.map((value) => ({
      value,
      label: viewerTranslator(locale)(value === 'layout' ? 'toolbar.viewLayout' : 'toolbar.viewReading'),
    })),
    getDefaultViewMode: () => defaultViewMode,
    resolveToolbarCapabilities: ({ viewMode }) => ({
      page: viewMode === 'layout',
      search: false,
      zoom: true,
    }),
    validate: () => validateWordModes(modes, defaultViewMode),
    assess,
    async prepare(content: ContentResource, context) {
      const { prepareWord } = await import('@agent-ui/file-viewer/viewers/word/prepare-word');
      return prepareWord(content, context);
    },
    async load() {
      const { createWordViewerComponent } = await import('@agent-ui/file-viewer/viewers/word/word-viewer');
      return {
        Component: createWordViewerComponent(pageLayout<'page'>(options, 'continuous'), emitSelection),
      };
    },
  });
}

export function createPowerPointAdapter(options: PagedAdapterOptions<'slide'> = {}): AdapterFactory {
  const { match, assess } = singleFormat(
    'pptx',
    `${OFFICE}.presentationml.presentation`,
    [50, 150],
    options.fileSize,
  );
  return ({ emitSelection }) => ({
    name: 'powerpoint',
    mode: 'content-based',
    match: { ...match, fileTypes: ['powerpoint'] },
    resolveToolbarCapabilities: () => ({ page: true, search: true, zoom: true }),
    assess,
    async prepare(content: ContentResource, context) {
      const { preparePowerPoint } = await import(
        '@agent-ui/file-viewer/viewers/powerpoint/prepare-powerpoint'
      );
      return preparePowerPoint(content, context);
    },
    async load() {
      const { createPowerPointViewerComponent } = await import(
        '@agent-ui/file-viewer/viewers/powerpoint/powerpoint-viewer'
      );
      return { Component: createPowerPointViewerComponent(pageLayout(options, 'slide'), emitSelection) };
    },
  });
}

const isPdfHead = (head: Uint8Array): boolean => String.fromCharCode(...head.subarray(0, 5)) === '%PDF-';

/** The match and the size policy of a format with one extension and one MIME type. */
function singleFormat(
  extension: string,
  mimeType: string,
  [softMib, hardMib]: [number, number],
  overrides?: FileSizeOptions,
) {
  const limits = { softBytes: softMib * MIB, hardBytes: hardMib * MIB };
  const { assess } = createSizePolicy([extension], limits, overrides, undefined, { [mimeType]: extension });
  return { match: { extensions: [extension], mimeTypes: [mimeType] }, assess };
}

function pageLayout<Single extends string>(
  options: PagedAdapterOptions<Single>,
  defaultFlow: PagedViewerOptions<Single>['pageFlow'],
): PagedViewerOptions<Single> {
  const {
    initialFit = 'fit-page',
    documentBackdrop = true,
    pageFlow = defaultFlow,
    showMinimap = false,
  } = options;
  return { initialFit, documentBackdrop, pageFlow, showMinimap };
}

function validateWordModes(modes: readonly WordViewMode[], defaultMode: WordViewMode): void {
  if (modes.length === 0) throw new Error('[FileViewer] Word option "supportedViewModes" must not be empty.');
  if (modes.includes(defaultMode)) return;
  const rule =
    modes.length === 1
      ? 'must equal the only "supportedViewModes" value'
      : 'must be included in "supportedViewModes"';
  throw new Error(
    `[FileViewer] Word option "defaultViewMode" (${defaultMode}) ${rule} (${modes.join(', ')}).`,
  );
}
