/*
 * Opens sample documents in the file viewer with annotations attached, and adds a long version
 * comparison and a text that is cut to fit its box. Files are either text built in memory or URLs
 * of bundled assets, and two sets of adapters decide whether their pages scroll continuously or
 * turn one by one. The diff has to be parsed before its annotation can be made, so the module
 * awaits that at the top level and importers wait with it.
 */
import { EllipsisText } from '@agent-ui/ellipsis-text/ellipsis-text';
import { diffAdapter } from '@agent-ui/file-viewer/viewers/diff/diff-adapter';
import { parseDiffDocument } from '@agent-ui/file-viewer/viewers/diff/patch/prepare-diff';
import { useUiLocale } from '@ui-base/language/locale-context';
import {
  createPdfAdapter,
  createPowerPointAdapter,
  createTableAdapter,
  createWordAdapter,
} from '@workspace-ui/components/file-preview/adapters/document-adapters';
import { PreviewHistoryCore } from '@workspace-ui/components/preview-history-core/preview-history-core';
import type { VersionChange } from '@workspace-ui/components/preview-history-core/version-source';
import patch from '../documents/review.diff?raw';
import type { Family } from '../family';
import { type ExampleFile, textSource, ViewerExample } from '../file-viewer/viewer-example';

/**
 * Eager with the default import makes the values plain URL strings; without it they would be
 * functions that return promises.
 */
const URLS = import.meta.glob<string>('../documents/*.{pdf,docx,pptx,xlsx,csv}', {
  query: '?url',
  import: 'default',
  eager: true,
});

/**
 * The name must match a file found by the glob above, since the lookup is asserted to succeed.
 * Anchors are numbered from '0' within the file, and passing none, as for values.csv, gives an
 * empty annotation list.
 */
function annotated(name: string, fileType: string, ...anchors: unknown[]): ExampleFile {
  return {
    source: { kind: 'url', name, url: new URL(URLS[`../documents/${name}`]!, location.href).href },
    annotations: anchors.map((anchor, index) => ({ id: `${index}`, fileType, anchor })),
  };
}

/**
 * Only the revision is needed, so that the anchor refers to the patch as parsed; it follows along
 * when the patch file is edited. The signal is never aborted.
 */
const { revision } = await parseDiffDocument(patch, new AbortController().signal);
const patchAnchor = {
  kind: 'lines',
  revision,
  partIndex: 0,
  entryIndex: 2,
  side: 'new',
  startLine: 1,
  endLine: 2,
};

/**
 * The order matters: the page-by-page example takes slice(1, 4), which is the PDF, the Word file
 * and the slides.
 */
const FILES: ExampleFile[] = [
  {
    source: textSource('review.diff', patch),
    annotations: [{ id: '0', fileType: 'diff', anchor: patchAnchor }],
  },
  annotated('report.pdf', 'pdf', { page: 1, glyphRange: { start: 0, end: 4 } }),
  annotated('report.docx', 'word', { xpath: '.', startOffset: 0, endOffset: 4 }),
  annotated('slides.pptx', 'powerpoint', {
    slideIndex: 0,
    nodeId: 'title',
    nodePath: 'title',
    bounds: { x: 76, y: 38, w: 907, h: 76 },
  }),
  annotated('figures.xlsx', 'table', { sheetId: 'sheet-1', range: { r1: 0, r2: 2, c1: 1, c2: 1 } }),
  annotated('values.csv', 'table'),
];

const continuous = { pageFlow: 'continuous', initialFit: 'fit-width', showMinimap: true } as const;
/**
 * The diff and table adapters take no paging options here, so both sets reuse the same instances.
 */
const common = [diffAdapter(), createTableAdapter()];

const CONTINUOUS = [
  ...common,
  createPdfAdapter(continuous),
  createWordAdapter(continuous),
  createPowerPointAdapter(continuous),
];

const PAGE_BY_PAGE = [
  ...common,
  createPdfAdapter({ pageFlow: 'page' }),
  createWordAdapter({ pageFlow: 'page' }),
  createPowerPointAdapter({ pageFlow: 'slide' }),
];

/**
 * Builds 3,000 rules, of which those at index 3, 103 and so on up to 2903 are changed. That is 30
 * rules with a removed and an added line each, so the flattened list has 2,970 + 60 = 3,030
 * entries. The changes lie far apart, with long unchanged runs between them.
 */
const LONG_COMPARISON = Array.from({ length: 3000 }, (_, index): VersionChange[] => {
  // Each text ends in a newline because an entry stands for a whole line.
  const line = (limit: number) =>
    `- **Rule ${index + 1}**: retry at most \`${limit}\` times，然后通知值班人员\n`;
  if (index % 100 !== 3) return [{ kind: 'same', text: line(3) }];
  return [
    { kind: 'removed', text: line(3) },
    { kind: 'added', text: line(5) },
  ];
}).flat();

function VersionComparison() {
  return (
    <div style={{ width: '100%', height: 480 }}>
      <PreviewHistoryCore content="" changes={LONG_COMPARISON} view="source" locale={useUiLocale()} />
    </div>
  );
}

/**
 * Both texts get a box of 140 pixels, so the short one serves as the comparison for the one that
 * is cut.
 */
function Ellipsis() {
  return ['Fits', 'Too long for its box, so it has a tooltip'].map((text) => (
    <div key={text} style={{ width: 140 }}>
      <EllipsisText text={text} />
    </div>
  ));
}

export default {
  title: 'Document viewers',
  examples: {
    Continuous: () => <ViewerExample adapters={CONTINUOUS} files={FILES} />,
    'Page by page': () => <ViewerExample adapters={PAGE_BY_PAGE} files={FILES.slice(1, 4)} />,
    'Version comparison': VersionComparison,
    Ellipsis,
  },
} satisfies Family;
