import type { LeaveGuard } from '@renderer/state/leave-guard';
import { useCallback, useEffect, useRef, useState } from 'react';

/** The view that covers the file browser and the console, if any. */
export type TaskView = 'none' | 'background-tasks' | 'scheduled-tasks';

/** Holds the page's view and the browser's URI. */
export function useWorkspaceNavigation(scopeKey: string, { browserRef }: LeaveGuard) {
  const [taskView, showTaskView] = useState<TaskView>('none');
  const [place, setPlace] = useState<{ scopeKey: string; uri: string | null }>({ scopeKey, uri: null });
  if (place.scopeKey !== scopeKey) setPlace({ scopeKey, uri: null });

  const setUri = useCallback((uri: string | null) => setPlace((last) => ({ ...last, uri })), []);

  const openResource = useCallback(
    (uri: string) => {
      showTaskView('none');
      // A mounted browser asks about unsaved text itself, and reports the URI once it has moved.
      // Its tree also shows a listing that fails on the way.
      if (browserRef.current) browserRef.current.openResource(uri).catch(() => {});
      else setUri(uri);
    },
    [browserRef, setUri],
  );

  // The browser went on showing what it had read before it was covered.
  const wasCovered = useRef(false);
  useEffect(() => {
    const isCovered = taskView !== 'none';
    // A listing that fails shows in the tree.
    if (wasCovered.current && !isCovered) browserRef.current?.refresh().catch(() => {});
    wasCovered.current = isCovered;
  }, [browserRef, taskView]);

  return { taskView, uri: place.uri, setUri, openResource, showTaskView };
}
