import { type RefObject, useRef, useState } from 'react';
import { useScopeSignal } from '../use-scope-signal';
import type { WorkspaceConnectionHandle } from '../workspace-connection';

interface OpenWhenCreatedOptions {
  connectionRef: RefObject<WorkspaceConnectionHandle | null>;
  scopeSignal: AbortSignal;
  /** Changes with the page's scope and view. */
  placeKey: string;
  /** The file browser's URI. */
  uri: string | null;
  open(uri: string): void;
}

/**
 * Returns a function that opens an imported resource once the server has created it, unless a newer import has
 * ended or the user has gone elsewhere by then.
 */
export function useOpenWhenCreated({
  connectionRef,
  scopeSignal,
  placeKey,
  uri,
  open,
}: OpenWhenCreatedOptions) {
  const userMoves = useUserMoves(uri);
  const placeSignal = useScopeSignal(`${placeKey} ${userMoves.count}`);
  const latest = useRef<string>(undefined);
  return async (imported: string): Promise<void> => {
    latest.current = imported;
    const isCreated = await connectionRef.current?.waitForImported(imported, scopeSignal);
    if (!isCreated || latest.current !== imported || placeSignal.aborted) return;
    userMoves.except(imported);
    open(imported);
  };
}

/** Counts the changes of `uri`, except the one to an import that was opened here. */
function useUserMoves(uri: string | null) {
  const [place, setPlace] = useState<{ uri: string | null; count: number; imported?: string }>({
    uri,
    count: 0,
  });
  if (place.uri !== uri) setPlace({ uri, count: place.count + (uri === place.imported ? 0 : 1) });
  return {
    count: place.count,
    except: (imported: string) => setPlace((last) => ({ ...last, imported })),
  };
}
