import type { AdapterFactory } from '@agent-ui/file-viewer/viewer-adapter';
import { markdownAdapter } from '@agent-ui/file-viewer/viewers/markdown/markdown-adapter';
import type { MarkdownHostOptions } from './preview-markdown-options';

/** The markdown adapter with the panel's options. They bring a YAML parser, so they load with the viewer. */
export function createPreviewMarkdownAdapter(host: MarkdownHostOptions): AdapterFactory {
  return markdownAdapter({}, async () => {
    const { previewMarkdownOptions } = await import('./preview-markdown-options');
    return previewMarkdownOptions(host);
  });
}
