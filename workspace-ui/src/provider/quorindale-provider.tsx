/*
 * Merges its own connection options with those of the enclosing provider, builds one scoped client
 * from the result, and hands both down through context. The merged options are published next to
 * the client so that a provider further inside can merge with them in turn. Display settings,
 * drafts, analytics and monitoring each go to a context of their own. Request notices are
 * innermost, so they and the children can read everything above them.
 */
import { type QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { UiLocale } from '@ui-base/language/ui-language';
import { AnalyticsProvider } from '@workspace-ui/analytics/analytics-context';
import type { AnalyticsOptions } from '@workspace-ui/analytics/analytics-emitter';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import type { ReportFailure } from '@workspace-ui/client/scoped/failure-reporting';
import { schedulerFor } from '@workspace-ui/client/scoped/request-scheduler';
import { type ConcurrencyTable, mergeConcurrency } from '@workspace-ui/client/scoped/request-scope';
import { createScopedClient } from '@workspace-ui/client/scoped/scoped-client';
import { type DraftStore, DraftStoreContext, useDraftStore } from '@workspace-ui/context/draft-store';
import { mergeClientOptions, ProviderContext } from '@workspace-ui/context/provider-context';
import { useQueryClientOrDefault } from '@workspace-ui/context/use-query-client';
import { type UserRootMode, UserRootModeProvider } from '@workspace-ui/context/user-root-mode';
import { MonitoringProvider } from '@workspace-ui/monitoring/monitoring-context';
import type { MonitoringOptions } from '@workspace-ui/monitoring/telemetry';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import { type ReactNode, useContext, useEffect, useMemo } from 'react';
import { refreshQueriesOnFocus } from './refresh-queries-on-focus';

/** Everything is optional: what is missing comes from the enclosing provider. */
export interface QuorindaleProviderProps extends RequestOptions {
  children: ReactNode;
  /** Called for each failed request, instead of showing a notice. */
  onRequestError?: ReportFailure;
  /** The host's product analytics and its monitoring; both are off without it. */
  analytics?: AnalyticsOptions;
  monitoring?: MonitoringOptions | false;
  /** Keeps unsaved text over a reload or crash. */
  drafts?: DraftStore;
  locale?: UiLocale;
  queryClient?: QueryClient;
  /**
   * Limits by request path, such as `{ '/y': 2 }`, merged with the enclosing provider's. It is
   * compared by content, so it may be written inline.
   */
  requestConcurrency?: ConcurrencyTable;
  userRootMode?: UserRootMode;
}

/** The root of the workspace's views. Provides the connection and the display settings. */
export function QuorindaleProvider({
  children,
  onRequestError,
  analytics,
  monitoring,
  drafts,
  locale,
  queryClient,
  requestConcurrency,
  userRootMode,
  ...options
}: QuorindaleProviderProps) {
  const queries = useQueryClientOrDefault(queryClient);
  // Read above the `DraftStoreContext` rendered below, so this is the outer store. Without it as
  // the fallback, an inner provider that sets no drafts would hide the outer one's.
  const enclosingDrafts = useDraftStore();
  const value = useProviderValue(options, queries, requestConcurrency, onRequestError);
  // The focus manager is global and holds one listener setup at a time. Another provider that
  // mounts replaces the setup instead of adding a second one, and nothing is undone on unmount.
  useEffect(refreshQueriesOnFocus, []);
  return (
    <QueryClientProvider client={queries}>
      <ProviderContext value={value}>
        <MonitoringProvider monitoring={monitoring}>
          <AnalyticsProvider analytics={analytics}>
            <UserRootModeProvider mode={userRootMode}>
              <DraftStoreContext value={drafts ?? enclosingDrafts}>
                <RequestNotices isolateRequests locale={locale}>
                  {children}
                </RequestNotices>
              </DraftStoreContext>
            </UserRootModeProvider>
          </AnalyticsProvider>
        </MonitoringProvider>
      </ProviderContext>
    </QueryClientProvider>
  );
}

/** Memoised, so children keep the same client until an option changes. */
function useProviderValue(
  { baseURL, apiKey, accountId, userId, resourceId, credentials, signal, fetch }: RequestOptions,
  queries: QueryClient,
  requestConcurrency: ConcurrencyTable = {},
  ownRequestError?: ReportFailure,
) {
  const enclosing = useContext(ProviderContext);
  // An inline table is a new object on each render and would rebuild the client each time. Its
  // text stays equal while the content does, and is parsed again inside the memo so that the memo
  // depends on the text alone.
  const limits = JSON.stringify(requestConcurrency);
  return useMemo(() => {
    // Options that weren't passed are undefined here and leave the enclosing value in place:
    // account a1 and user u1 outside with user u2 inside give a1 and u2.
    const own = { baseURL, apiKey, accountId, userId, resourceId, credentials, signal, fetch };
    const base = mergeClientOptions(enclosing.base, own);
    const concurrency = mergeConcurrency(enclosing.concurrency, JSON.parse(limits));
    // The identity is nested in `base`, but the client takes its fields flat beside the other
    // options. `base` itself is published still nested, the form in which an inner provider merges
    // it.
    const { identity, ...options } = base;
    return {
      base,
      concurrency,
      onRequestError: ownRequestError ?? enclosing.onRequestError,
      client: createScopedClient({ ...options, ...identity }, schedulerFor(queries), concurrency),
    };
  }, [
    enclosing,
    baseURL,
    apiKey,
    accountId,
    userId,
    resourceId,
    credentials,
    signal,
    fetch,
    queries,
    limits,
    ownRequestError,
  ]);
}
