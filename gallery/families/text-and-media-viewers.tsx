/*
 * Defines a gallery page that previews code, text, JSON, Markdown, HTML, images and media in one
 * viewer, and a Markdown document in a separate example. The page supplies the adapters and the
 * sample files, while the viewer example keeps track of the shown file and the selection.
 */
import { codeAdapter } from '@agent-ui/file-viewer/viewers/code/code-adapter';
import { markdownAdapter } from '@agent-ui/file-viewer/viewers/markdown/markdown-adapter';
import {
  createImageAdapter,
  createMediaAdapter,
} from '@workspace-ui/components/file-preview/adapters/media-adapters';
import {
  createHtmlAdapter,
  createJsonAdapter,
  createTextAdapter,
} from '@workspace-ui/components/file-preview/adapters/text-adapters';
import type { Family } from '../family';
import { MarkdownDocumentExample } from '../file-viewer/markdown-document-example';
import { TEXT_AND_MEDIA_FILES } from '../file-viewer/text-and-media-files';
import { ViewerExample } from '../file-viewer/viewer-example';

/**
 * Built once at module level, so the list keeps its identity across renders as the viewer example
 * requires.
 */
const adapters = [
  codeAdapter(),
  createTextAdapter(),
  createJsonAdapter({ defaultExpandDepth: 3, wrap: true, stringPreviewLength: 60 }),
  markdownAdapter(),
  createHtmlAdapter(),
  createImageAdapter({ selectionTool: true }),
  createMediaAdapter({ selectionTool: true }),
];

export default {
  title: 'Text and media viewers',
  examples: {
    'With toolbar, annotations and selections': () => (
      <ViewerExample adapters={adapters} files={TEXT_AND_MEDIA_FILES} />
    ),
    'Markdown document': MarkdownDocumentExample,
  },
} satisfies Family;
