import type { FileBrowserHandle } from '@workspace-ui/modules/file-browser/file-browser-props';
import { useCallback, useRef, useState } from 'react';

/** The view that replaces the file browser and the console, if any. */
export type TaskView = 'none' | 'background-tasks' | 'scheduled-tasks';

/** Holds the page's view and the browser's URI. Nothing here leaves an unsaved draft without asking. */
export function useWorkspaceNavigation(scopeKey: string) {
  const browserRef = useRef<FileBrowserHandle>(null);
  const [taskView, setTaskView] = useState<TaskView>('none');
  const [place, setPlace] = useState<{ scopeKey: string; uri: string | null }>({ scopeKey, uri: null });
  if (place.scopeKey !== scopeKey) setPlace({ scopeKey, uri: null });

  const setUri = useCallback((uri: string | null) => setPlace((last) => ({ ...last, uri })), []);
  const confirmLeave = useCallback(async () => (await browserRef.current?.confirmLeave()) ?? true, []);

  const openResource = useCallback(
    (uri: string) => {
      setTaskView('none');
      // A mounted browser asks about unsaved text itself, and reports the URI once it has moved.
      // Its tree also shows a listing that fails on the way.
      if (browserRef.current) browserRef.current.openResource(uri).catch(() => {});
      else setUri(uri);
    },
    [setUri],
  );

  const showTaskView = useCallback(
    async (view: TaskView) => {
      if (view === 'none' || (await confirmLeave())) setTaskView(view);
    },
    [confirmLeave],
  );

  return { browserRef, taskView, uri: place.uri, setUri, confirmLeave, openResource, showTaskView };
}
