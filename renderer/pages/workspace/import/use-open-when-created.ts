import { type RefObject, useRef } from 'react';
import { useScopeSignal } from '../use-scope-signal';
import type { WorkspaceConnectionHandle } from '../workspace-connection';

interface OpenWhenCreatedOptions {
  connectionRef: RefObject<WorkspaceConnectionHandle | null>;
  scopeSignal: AbortSignal;
  /** Changes whenever the user goes elsewhere. */
  placeKey: string;
  open(uri: string): void;
}

/**
 * Returns a function that opens an imported resource once the server has created it, unless a newer import has
 * ended or the user has gone elsewhere by then.
 */
export function useOpenWhenCreated({ connectionRef, scopeSignal, placeKey, open }: OpenWhenCreatedOptions) {
  const placeSignal = useScopeSignal(placeKey);
  const latest = useRef<string>(undefined);
  return async (uri: string): Promise<void> => {
    latest.current = uri;
    const isCreated = await connectionRef.current?.waitForImported(uri, scopeSignal);
    if (isCreated && latest.current === uri && !placeSignal.aborted) open(uri);
  };
}
