/*
 * Turns the content read for a node into the tab that the preview shows, without requesting
 * anything itself. The content decides the kind of tab; while there is none, the type from the
 * options does, and the tab is marked as loading. The order of the branches matters: text, binary
 * files and file placeholders return first, so whatever is left is a directory. Labels come in
 * with each call, so a change of language needs a new tab but no new read.
 */
import { uriBaseName } from '@shared/slash-paths';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import type { ResourceType } from '@workspace-ui/components/directory-tree/tree-entry-metadata';
import type {
  DirectoryPreviewTab,
  FilePreviewTab,
  PreviewLevel,
} from '@workspace-ui/components/file-preview/model/preview-tab';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { FolderIcon } from '@workspace-ui/icons/interface-icons';
import { hasStatementPerLine } from '@workspace-ui/server/path-rules';
import type { DirectorySummary } from '../reading/read-directory-summary';
import type { SummaryLabels } from '../texts/browser-labels';
import type { PreviewContent } from './load-preview';

export interface PreviewTabOptions {
  uri: string;
  /** Decides what the placeholder looks like while there is no content. */
  type: ResourceType;
  labels: SummaryLabels;
  activeLevelKey: string;
  onActiveLevelChange(key: string): void;
  openParent(uri: string): unknown;
}

const ICON_SIZE = 14;

/** Returns the tab that shows the content, or a loading placeholder when there is none yet. */
export function buildPreviewTab(
  content: PreviewContent | undefined,
  options: PreviewTabOptions,
): FilePreviewTab | DirectoryPreviewTab {
  const { uri, type, openParent } = options;
  const title = uriDisplayName(uri) || uri;
  const common = { key: uri, title, loading: !content, operations: { openParent } };
  const source = { path: uri, fileName: title };
  // `as const` keeps the kind a literal, which the union of tab types needs to tell files from
  // directories.
  const file = { ...common, kind: 'file', icon: FileTypeIcon(title, { size: ICON_SIZE }) } as const;

  if (content?.kind === 'text') {
    const { read, resolveImage, trustsImages, editing } = content;
    const { content: text, part, size, identity } = read;
    return {
      ...file,
      resolveImage,
      trustsImages,
      editing,
      source: { ...source, content: text, part, size, identity, keepsLineEnds: hasStatementPerLine(uri) },
    };
  }
  if (content?.kind === 'binary') {
    const { loadImageGallery, videoDetails } = content;
    return { ...file, loadImageGallery, videoDetails, source: { ...source, file: content.file } };
  }
  // A node of unknown type gets the placeholder of a file but no icon, because it may still turn
  // out to be a directory.
  if (!content && type !== 'directory') {
    return { ...file, icon: type === 'file' ? file.icon : undefined, source: { ...source, content: '' } };
  }

  const directory = {
    ...common,
    kind: 'directory',
    icon: <FolderIcon width={ICON_SIZE} height={ICON_SIZE} />,
  } as const;
  // Holds while loading too: a system directory gets one empty level without a label, and no
  // summaries.
  if (isSystemScopeUri(uri)) {
    return { ...directory, levels: [{ key: 'system', label: '', source: { ...source, content: '' } }] };
  }
  // Undefined while loading. Both levels are then built from empty summaries, so the tab has its
  // final shape from the start.
  const loaded = content?.kind === 'directory' ? content : undefined;
  return {
    ...directory,
    levels: summaryLevels(uri, loaded?.summary ?? { abstract: '', overview: '' }, options.labels),
    resolveImage: loaded?.resolveImage,
    // Images in a summary are never trusted, whereas a text file brings its own check.
    trustsImages: async () => false,
    activeLevelKey: options.activeLevelKey,
    onActiveLevelChange: options.onActiveLevelChange,
  };
}

function summaryLevels(uri: string, summary: DirectorySummary, labels: SummaryLabels): PreviewLevel[] {
  // An error replaces the text with a Markdown quote, and an empty message falls back to the
  // general label: '' shows as '> ' followed by `labels.failure`. `hasSummary` looks at the text
  // alone, whether or not there is an error.
  const level = (key: 'l0' | 'l1', text: string, error: string | undefined): PreviewLevel => ({
    key,
    label: labels[key],
    emptyLabel: labels[`${key}Empty`],
    hasSummary: text !== '',
    source: {
      path: uri,
      fileName: `${uriBaseName(uri)}.md`,
      fileType: 'markdown',
      keepsLineEnds: true,
      content: error === undefined ? text : `> ${error || labels.failure}`,
    },
  });
  return [
    level('l0', summary.abstract, summary.abstractError),
    level('l1', summary.overview, summary.overviewError),
  ];
}
