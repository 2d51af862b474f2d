import { createProxyFetch } from '@renderer/platform/ipc/proxy-fetch';
import type { WorkspaceSnapshot } from '@shared/connections';
import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import type { ReactNode } from 'react';

interface WorkspaceConnectionProps {
  children: ReactNode;
  snapshot: WorkspaceSnapshot;
}

// The query cache tells connections apart by their fetch function, so all scopes share this one.
const proxyFetch = createProxyFetch();

/**
 * Gives everything below it the client of the active connection. Give it the scope as its key, so that
 * nothing of an earlier scope stays.
 */
export function WorkspaceConnection({ children, snapshot: { mode, selection } }: WorkspaceConnectionProps) {
  return (
    <QuorindaleProvider
      baseURL=""
      fetch={proxyFetch}
      accountId={selection?.spaceId}
      userId={selection?.userId}
      resourceId={mode === 'email' ? selection?.libraryId : undefined}
      userRootMode="current"
    >
      {children}
    </QuorindaleProvider>
  );
}
