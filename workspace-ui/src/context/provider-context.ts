import type { IdentityOptions, IdentityValue } from '@workspace-ui/client/identity';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { ReportFailure } from '@workspace-ui/client/scoped/failure-reporting';
import { type ConcurrencyTable, RequestConcurrency } from '@workspace-ui/client/scoped/request-scope';
import { createContext, useContext } from 'react';

export interface ClientBase extends Omit<RequestOptions, keyof IdentityOptions> {
  identity: IdentityOptions;
}

export interface ProviderValue {
  base: ClientBase;
  concurrency: ConcurrencyTable;
  /** The host's handler for failed requests. Without it, the package shows notices. */
  onRequestError?: ReportFailure;
  client?: KxClient;
}

export const ProviderContext = createContext<ProviderValue>({
  base: { identity: {} },
  concurrency: RequestConcurrency,
});

export const useRequestErrorHandler = (): ReportFailure | undefined =>
  useContext(ProviderContext).onRequestError;

/** For requests that aren't made through the provider's client. */
export const useRequestSignal = (): AbortSignal | undefined => useContext(ProviderContext).base.signal;

/** Returns the request identity: the given values, falling back to the provider's. */
export function useRequestIdentity(given: IdentityOptions = {}): {
  accountId?: IdentityValue;
  userId?: IdentityValue;
} {
  const { accountId, userId } = useContext(ProviderContext).base.identity;
  return { accountId: given.accountId ?? accountId, userId: given.userId ?? userId };
}

/** A nested provider overrides only the options that it sets. */
export function mergeClientOptions(enclosing: ClientBase, own: RequestOptions): ClientBase {
  return {
    identity: {
      apiKey: own.apiKey ?? enclosing.identity.apiKey,
      accountId: own.accountId ?? enclosing.identity.accountId,
      userId: own.userId ?? enclosing.identity.userId,
      resourceId: own.resourceId ?? enclosing.identity.resourceId,
    },
    baseURL: own.baseURL ?? enclosing.baseURL,
    credentials: own.credentials ?? enclosing.credentials,
    signal: own.signal ?? enclosing.signal,
    fetch: own.fetch ?? enclosing.fetch,
  };
}
