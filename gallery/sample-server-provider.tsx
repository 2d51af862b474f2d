import { QuorindaleProvider } from '@workspace-ui/provider/quorindale-provider';
import type { ReactNode } from 'react';

const browserFetch = (url: string, init?: RequestInit) => fetch(url, init);

/** Connects an example to the sample server, which the gallery's own server proxies under `/sample-server`. */
export function SampleServerProvider({ accountId, children }: { accountId?: string; children: ReactNode }) {
  return (
    <QuorindaleProvider
      baseURL={`${location.origin}/sample-server`}
      fetch={browserFetch}
      accountId={accountId}
    >
      {children}
    </QuorindaleProvider>
  );
}
