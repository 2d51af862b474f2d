import { markFault } from '@workspace-ui/client/fault';
import { useMonitoredLoader } from '@workspace-ui/monitoring/use-monitored-loader';
import { type ComponentType, useEffect, useState } from 'react';
import type { CodeEditorProps } from '../editor/code-editor-props';

interface EditorModule {
  Editor?: ComponentType<CodeEditorProps>;
  failure?: { error: unknown };
}

/** Loads the code editor. A failure stays until a retry succeeds, so that the text area keeps its place. */
export function useEditorModule(): EditorModule & { retry(): void } {
  const [module, setModule] = useState<EditorModule>({});
  const loader = useMonitoredLoader(importEditor, 'file_preview_editor_load');
  const load = () => {
    loader.load().then(
      (Editor) => setModule({ Editor }),
      (error) => setModule({ failure: { error } }),
    );
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: loaded once, and again only on request
  useEffect(load, []);
  return { ...module, retry: load };
}

async function importEditor(): Promise<ComponentType<CodeEditorProps>> {
  const { FilePreviewCodeEditor } = await import('../editor/file-preview-code-editor');
  if (FilePreviewCodeEditor) return FilePreviewCodeEditor;
  throw markFault(new Error('Required editor export is missing'), 'configuration', 'RESOURCE_EXPORT_INVALID');
}
