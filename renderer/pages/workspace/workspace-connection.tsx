import { draftArchive } from '@renderer/platform/draft-archive';
import { createProxyFetch } from '@renderer/platform/ipc/proxy-fetch';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { FolderSyncRuleView } from '@shared/folder-sync';
import { refreshListings } from '@workspace-ui/client/scoped/scoped-client';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useMemo, useRef } from 'react';
import { waitUntilCreated } from './import/flow/wait-until-created';

export interface WorkspaceConnectionHandle {
  /**
   * Waits until the server has created an imported resource, and shows it in all listings. Resolves to false if
   * that takes too long or `signal` aborts.
   */
  waitForImported(uri: string, signal: AbortSignal): Promise<boolean>;
}

interface WorkspaceConnectionProps {
  children: ReactNode;
  connectionRef: Ref<WorkspaceConnectionHandle>;
  snapshot: WorkspaceSnapshot;
  watchedFolders: readonly FolderSyncRuleView[];
}

const fetches = new Map<string, typeof fetch>();

/** Returns the same function for the same target, since the query cache tells connections apart by it. */
function fetchFor(targetKey: string): typeof fetch {
  const known = fetches.get(targetKey);
  if (known) return known;
  const created = createProxyFetch({ targetKey });
  fetches.set(targetKey, created);
  return created;
}

/** Gives everything below it the client of the active connection and scope. */
export function WorkspaceConnection({
  children,
  connectionRef,
  snapshot: { mode, profileId, selection, targetKey },
  watchedFolders,
}: WorkspaceConnectionProps) {
  const { libraryId = '', spaceId = '', userId = '' } = selection ?? {};
  const drafts = useMemo(
    () => draftArchive.storeFor({ profileId, libraryId, spaceId, userId }),
    [profileId, libraryId, spaceId, userId],
  );
  return (
    <QuorindaleProvider
      baseURL=""
      drafts={drafts}
      fetch={fetchFor(targetKey)}
      accountId={selection?.spaceId}
      userId={selection?.userId}
      resourceId={mode === 'email' ? selection?.libraryId : undefined}
      userRootMode="current"
    >
      <ConnectionHandle connectionRef={connectionRef} />
      <FolderSyncRefresh watchedFolders={watchedFolders} />
      {children}
    </QuorindaleProvider>
  );
}

function ConnectionHandle({ connectionRef }: Pick<WorkspaceConnectionProps, 'connectionRef'>) {
  const client = useClientOrDefault();
  useImperativeHandle(
    connectionRef,
    () => ({
      async waitForImported(uri, signal) {
        const isCreated = await waitUntilCreated(client, uri, signal);
        // Not every import goes through the client, and the task creates the resource after the request.
        if (isCreated) void refreshListings(client);
        return isCreated;
      },
    }),
    [client],
  );
  return null;
}

/** Watched folders are uploaded by the main process, so the client doesn't see their writes. */
function FolderSyncRefresh({ watchedFolders }: Pick<WorkspaceConnectionProps, 'watchedFolders'>) {
  const client = useClientOrDefault();
  const syncTimes = useRef<ReadonlyMap<string, string | undefined>>(new Map());
  useEffect(() => {
    const known = syncTimes.current;
    syncTimes.current = new Map(watchedFolders.map(({ id, lastSyncedAt }) => [id, lastSyncedAt]));
    const hasSynced = [...syncTimes.current].some(([id, time]) => known.has(id) && known.get(id) !== time);
    if (hasSynced) void refreshListings(client);
  }, [client, watchedFolders]);
  return null;
}
