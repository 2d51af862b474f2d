import { createProxyFetch } from '@renderer/platform/ipc/proxy-fetch';
import type { WorkspaceSnapshot } from '@shared/connections';
import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import type { ReactNode } from 'react';

interface WorkspaceConnectionProps {
  children: ReactNode;
  snapshot: WorkspaceSnapshot;
}

const fetches = new Map<string, typeof fetch>();

/** Returns the same function for the same target, since the query cache tells connections apart by it. */
function fetchFor(targetKey: string): typeof fetch {
  const known = fetches.get(targetKey);
  if (known) return known;
  const created = createProxyFetch({ targetKey: targetKey || undefined });
  fetches.set(targetKey, created);
  return created;
}

/**
 * Gives everything below it the client of the active connection. Give it the scope as its key, so that
 * nothing of an earlier scope stays.
 */
export function WorkspaceConnection({
  children,
  snapshot: { mode, selection, targetKey },
}: WorkspaceConnectionProps) {
  return (
    <QuorindaleProvider
      baseURL=""
      fetch={fetchFor(targetKey)}
      accountId={selection?.spaceId}
      userId={selection?.userId}
      resourceId={mode === 'email' ? selection?.libraryId : undefined}
      userRootMode="current"
    >
      {children}
    </QuorindaleProvider>
  );
}
