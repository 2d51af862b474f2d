import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useState } from 'react';
import type { ImportDialogAction } from './import-action';

/** Holds the pending import action of the workspace page. `showResource` receives each finished import's URI. */
export function useImportAction(scopeKey: string, showResource: (uri: string) => void) {
  const [action, setAction] = useState<ImportDialogAction>();
  // A run keeps the callback of the render that started it, and may end after the scope has changed.
  const isCurrent = useStableCallback((startScopeKey: string) => startScopeKey === scopeKey);
  return {
    action,
    start: setAction,
    close: () => setAction(undefined),
    // The `showResource` of that render knows where the user was, and doesn't take them away from elsewhere.
    showImported: (uri: string) => {
      if (uri && isCurrent(scopeKey)) showResource(uri);
    },
  };
}
