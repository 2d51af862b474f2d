import type { ContentResource } from '@agent-ui/file-viewer/readers/content-resource';
import type { AdapterFactory } from '@agent-ui/file-viewer/viewer-adapter';
import { createJsonAdapter } from '../adapters/text-adapters';
import type { PreparedJson } from './json-file-view';
import { buildJsonFoldModel, DEFAULT_COLLAPSE_DEPTH } from './json-fold-model';
import { parseSessionMessages } from './session-messages';

/** Adds the folding preview and the conversation view to the JSON adapter. All else goes to the JSON viewer. */
export function createJsonPreviewAdapter(sessionMessages: boolean): AdapterFactory {
  const createInner = createJsonAdapter({ defaultExpandDepth: DEFAULT_COLLAPSE_DEPTH });
  return (context) => {
    const inner = createInner(context);
    return {
      ...inner,
      async prepare(content: ContentResource, { admission, signal }): Promise<PreparedJson> {
        if (admission?.mode === 'partial') return {};
        const text = await content.getText();
        signal.throwIfAborted();
        return sessionMessages
          ? { messages: parseSessionMessages(text) }
          : { preview: buildJsonFoldModel(text) };
      },
      async load(loadContext) {
        const [{ Component }, { createJsonFileView }] = await Promise.all([
          inner.load(loadContext),
          import('./json-file-view'),
        ]);
        return { Component: createJsonFileView(Component) };
      },
    };
  };
}
