/*
 * Wraps the host's navigation callbacks for a tab and copies the tab's path. An operation the host
 * doesn't supply comes out as undefined. A navigation notifies the tab after it succeeds, whereas
 * copying answers with a boolean.
 */
import { copyText } from '@ui-base/copying/copy-text';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useRef } from 'react';
import type { FilePreviewTab } from '../model/preview-tab';

/** Runs the host's navigation for a tab, one call at a time, and copies its path. */
export function usePreviewOperations(tab: FilePreviewTab) {
  const emit = useEmitEvent();
  const running = useRef(new Set<string>());

  const operation = (name: 'openParent' | 'openUri', notify?: (uri: string) => void) => {
    const run = tab.operations?.[name];
    if (!run) return undefined;
    return async (uri: string) => {
      // The URI isn't part of the key, so while one `openUri` runs, a second in the same tab is
      // dropped even for another URI. `openParent` has a key of its own and can overlap with it.
      const key = `${name} ${tab.key}`;
      if (running.current.has(key)) return;
      running.current.add(key);
      try {
        await run(uri);
        notify?.(uri);
      } catch {
        // The host reports the failures of its own navigation.
      } finally {
        running.current.delete(key);
      }
    };
  };

  return {
    openParent: operation('openParent', tab.onOpenParent),
    openUri: operation('openUri', tab.onOpenUri),
    async copyPath(): Promise<boolean> {
      // An empty path counts as a failed copy but emits no event.
      if (!tab.source.path) return false;
      // The display form is what gets copied and what `onCopyPath` receives, not the raw path.
      const text = displayHalvetUri(tab.source.path);
      emit('file_preview_copy_path_click');
      try {
        await copyText(text);
      } catch {
        emit('file_preview_copy_path_fail');
        return false;
      }
      emit('file_preview_copy_path_success');
      tab.onCopyPath?.(text);
      return true;
    },
  };
}
