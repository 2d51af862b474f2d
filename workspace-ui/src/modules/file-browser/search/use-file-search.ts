/*
 * Runs the search for the current input and reports its result, loading state and failure, with a
 * way to retry. useDirectoryRequest first prepares a request; until it is there and the text isn't
 * blank, the query has no function to run. Then runSearch sends the body, emits the analytics
 * events and ties the monitored operation to the result object. The hook later finds the operation
 * again through that same object, so a result must not be copied on the way.
 */
import { skipToken, useQuery } from '@tanstack/react-query';
import { useAnalyticsRef } from '@workspace-ui/analytics/analytics-context';
import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import { errorCategory, startOperationTimer } from '@workspace-ui/analytics/user-operation';
import { isAbortedRequest } from '@workspace-ui/client/aborted-request';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { joinSignals } from '@workspace-ui/client/request-options';
import { QueryKeys } from '@workspace-ui/client/scoped/request-scope';
import {
  type DirectoryRequest,
  useDirectoryRequest,
} from '@workspace-ui/components/directory-tree/listing/use-directory-request';
import { useClient } from '@workspace-ui/context/use-client';
import { useQueryClientOrDefault } from '@workspace-ui/context/use-query-client';
import { attachSpansToResult } from '@workspace-ui/monitoring/data-spans';
import {
  monitoredOperationsAtStage,
  startMonitoredOperation,
} from '@workspace-ui/monitoring/monitored-operation';
import { useOperationReady } from '@workspace-ui/monitoring/use-operation-ready';
import { type SearchMode, type SearchResult, search } from '@workspace-ui/server/search';
import { useMemo, useRef } from 'react';
import { buildSearchBody, countFilters, type SearchFilters } from './search-filters';

export interface SearchFailure {
  reason: 'invalid-pattern' | 'request';
  message: string;
}

interface SearchInput {
  mode: SearchMode;
  /** Nothing is searched while it is blank. */
  text: string;
  filters: SearchFilters;
  rootUri?: string;
  requestOptions?: RequestOptions;
}

const OPERATIONS = {
  find: 'file_browser_search_find',
  search: 'file_browser_search_query',
  grep: 'file_browser_search_grep',
  glob: 'file_browser_search_glob',
} as const;

/**
 * Matches the start of the message and is case-sensitive. "Invalid regex: x" matches, with or
 * without the prefix, whereas "Invalid pattern: x" doesn't.
 */
const INVALID_PATTERN = /^(?:invalid operation: )?Invalid (?:grep pattern|regex|regex pattern):/;

/** Runs a search through the query cache, so that a repeated search shows its last hits while it is refetched. */
export function useFileSearch(input: SearchInput) {
  const { mode, text, filters, rootUri, requestOptions } = input;
  const client = useClient('local');
  const preparation = useDirectoryRequest(client, requestOptions, OPERATIONS[mode]);
  const { request } = preparation;
  const analytics = useAnalyticsRef();
  // Carries the error from retry() to the next start(). A ref does this without a render.
  const retriedError = useRef<unknown>(undefined);
  // A blank text also hides loading and failure below, so clearing the field clears both.
  const isWanted = client !== undefined && text.trim() !== '';

  const start = (scope: DirectoryRequest, signal: AbortSignal) => {
    // Read and cleared in one go, so that a later, unrelated search isn't taken for a retry.
    const retryError = retriedError.current;
    retriedError.current = undefined;
    return runSearch(scope, input, {
      signal: joinSignals(signal, scope.signal),
      retryError,
      analytics: analytics.current,
    });
  };
  // Serves as part of the cache key, so whatever doesn't change the body starts no new search: a
  // trailing blank in the text, or a time field without a date. runSearch builds it again from the
  // same input.
  const body = buildSearchBody(mode, text, filters, rootUri);
  // A failed search isn't repeated automatically; the user decides through retry(). The network
  // mode lets it run even when the browser reports being offline.
  const query = useQuery(
    {
      queryKey: request ? QueryKeys.search(request.scope, mode, body) : ['unprepared search'],
      queryFn: request && isWanted ? ({ signal }) => start(request, signal) : skipToken,
      retry: false,
      networkMode: 'always',
      refetchOnWindowFocus: false,
      // The monitoring recognises a result by its identity.
      structuralSharing: false,
    },
    useQueryClientOrDefault(),
  );

  const result = query.data;
  // A failed refetch leaves the earlier data in place, so result and error can both be set.
  const error = preparation.error ?? query.error ?? undefined;
  const monitoring = useMemo(
    () => monitoredOperationsAtStage(client, [result], OPERATIONS[mode])[0],
    [client, result, mode],
  );
  useOperationReady(monitoring, !query.isFetching && !error, () => ({ resultCount: result?.total }));

  // The last part of loading covers the time before the request is prepared, when nothing is being
  // fetched yet and there is neither a result nor an error.
  return {
    monitoring,
    result,
    loading: isWanted && !preparation.error && (query.isFetching || (!result && !error)),
    failure: isWanted && error ? describeFailure(mode, error) : undefined,
    // Without a request it was the preparation that failed, so that is what gets retried.
    // Otherwise cancelRefetch: false joins a fetch already under way instead of restarting it.
    retry() {
      if (!request) return preparation.retry();
      if (request.signal?.aborted) return;
      retriedError.current = error;
      void query.refetch({ cancelRefetch: false });
    },
  };
}

async function runSearch(
  request: DirectoryRequest,
  { mode, text, filters, rootUri }: SearchInput,
  {
    signal,
    retryError,
    analytics,
  }: { signal: AbortSignal; retryError: unknown; analytics?: AnalyticsEmitter },
): Promise<SearchResult> {
  // The wait may outlast the search, so the signal is checked before an operation is started or a
  // submit event is emitted.
  const { client, options } = await request.current();
  signal.throwIfAborted();
  const operation = startMonitoredOperation(client, OPERATIONS[mode], signal, { retryError });
  const { operation_id, finish } = startOperationTimer();
  const facts = { mode, has_filters: countFilters(filters) > 0 };
  analytics?.emit('file_browser_search_submit', () => ({ operation_id, ...facts }));
  try {
    const watched = operation?.client(client) ?? client;
    const body = buildSearchBody(mode, text, filters, rootUri);
    const result = await search(watched, mode, body, { ...options, signal });
    // An answer that arrives after the abort is turned into an error here, so it is neither
    // counted as a success nor returned.
    signal.throwIfAborted();
    analytics?.emit('file_browser_search_success', () => ({
      ...finish(),
      ...facts,
      result_count: result.total,
    }));
    if (operation) attachSpansToResult(operation.span.binding, result, operation.span);
    return result;
  } catch (error) {
    // Reached by aborted searches too, hence the signal. The fail event below leaves them out.
    operation?.fail(error, 'protocol', signal);
    if (!isAbortedRequest(error, signal)) {
      analytics?.emit('file_browser_search_fail', () => ({
        ...finish(),
        ...facts,
        error_kind: errorCategory(error),
      }));
    }
    // Rethrown so that the query records the error, from which the hook derives its failure.
    throw error;
  }
}

function describeFailure(mode: SearchMode, error: Error): SearchFailure {
  // A refused pattern is recognised by error type, code and message together, and counts as such
  // in grep alone. Everything else becomes a plain request failure.
  const isRefusedPattern =
    isKxClientError(error) && error.code === 'INVALID_ARGUMENT' && INVALID_PATTERN.test(error.message);
  return {
    reason: mode === 'grep' && isRefusedPattern ? 'invalid-pattern' : 'request',
    message: error.message,
  };
}
