/*
 * Works out the scope under which a tree's listings are fetched and hands the component either a
 * request or an error. An effect resolves the scope, and where the identity is dynamic it does so
 * again after each render. A new request is published only when the scope differs, so consumers
 * can rely on its identity. Each request can also resolve the scope again before a fetch, and a
 * change found there replaces the request in the same way.
 */
import { toError } from '@shared/thrown-values';
import type { QueryClient } from '@tanstack/react-query';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { schedulerFor } from '@workspace-ui/client/scoped/request-scheduler';
import {
  hasDynamicIdentity,
  type ResolvedScope,
  resolveRequestScope,
} from '@workspace-ui/client/scoped/scoped-client';
import { useQueryClientOrDefault } from '@workspace-ui/context/use-query-client';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { bindingOf, instrumentClient } from '@workspace-ui/monitoring/instrument-client';
import { type OperationName, startMonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

/** The request scope of one tree session. */
export interface DirectoryRequest extends ResolvedScope {
  queryClient: QueryClient;
  /** Resolves the scope for one fetch. When it has changed, the fetch still gets the session's own. */
  current(): Promise<ResolvedScope>;
}

export interface DirectoryRequestState {
  /** Absent while the scope is being resolved, and after a failure. */
  request?: DirectoryRequest;
  error?: Error;
  retry(): void;
}

interface RequestInput {
  client: KxClient;
  options: RequestOptions;
  queryClient: QueryClient;
}

/**
 * An outcome together with the input it belongs to, so that one from an earlier client or attempt
 * can be told apart.
 */
interface Prepared {
  input: RequestInput;
  request?: DirectoryRequest;
  error?: Error;
}

/** Resolves for whom listings are read. The request keeps its identity until that changes. */
export function useDirectoryRequest(
  client: KxClient | undefined,
  requestOptions?: RequestOptions,
  failureEvent?: OperationName,
): DirectoryRequestState {
  const options = useRequestOptions(requestOptions);
  const queryClient = useQueryClientOrDefault();
  const [attempt, setAttempt] = useState(0);
  // The attempt is there only to give the input a new identity: a retry thereby outdates the last
  // outcome and makes the effect resolve again.
  const input = useMemo(
    () => client && { client, options, queryClient, attempt },
    [client, options, queryClient, attempt],
  );
  const [prepared, setPrepared] = useState<Prepared>();
  // The last published outcome, for callbacks that run later and would otherwise see the state of
  // their own render.
  const latest = useRef<Prepared>(undefined);
  // Compared during render, so a request for the previous input disappears at once and not only
  // after the effect.
  const current = prepared?.input === input ? prepared : undefined;

  // Identity functions may answer differently at any time, so they are asked again after every render.
  useEffect(() => {
    if (!input || (current && !hasDynamicIdentity(input.client, input.options))) return;
    let isWanted = true;
    const start = performance.now();
    const known = () => (latest.current?.input === input ? latest.current : undefined);
    const publish = (next: Prepared) => {
      latest.current = next;
      setPrepared(next);
    };
    const adopt = (resolved: ResolvedScope) => {
      const request = known()?.request;
      // Publishing an equal scope would cause a render, which resolves a dynamic identity again,
      // and so on without end.
      if (request && isSameScope(request, resolved)) return;
      // A fetch may report a change long after this effect was cleaned up, so the callback checks
      // that the input is still the latest one instead of asking isWanted.
      publish({ input, request: createRequest(input, resolved, (changed) => known() && adopt(changed)) });
    };
    resolveScope(input).then(
      (resolved) => isWanted && adopt(resolved),
      (failure) => {
        const error = toError(failure);
        // A dynamic identity that keeps failing in the same way is reported and published once,
        // not after every render.
        if (!isWanted || known()?.error?.message === error.message) return;
        const operation = failureEvent && startMonitoredOperation(input.client, failureEvent);
        operation?.span.timing(start);
        operation?.fail(error, 'configuration');
        publish({ input, error });
      },
    );
    return () => {
      isWanted = false;
    };
  });

  const retry = useCallback(() => setAttempt((count) => count + 1), []);
  return { request: current?.request, error: current?.error, retry };
}

async function resolveScope({ client, options, queryClient }: RequestInput): Promise<ResolvedScope> {
  const resolved = await resolveRequestScope(client, options, schedulerFor(queryClient));
  const binding = bindingOf(client);
  return binding ? { ...resolved, client: instrumentClient(resolved.client, binding) } : resolved;
}

function createRequest(
  input: RequestInput,
  resolved: ResolvedScope,
  onScopeChange: (changed: ResolvedScope) => void,
): DirectoryRequest {
  const current = async () => {
    const fresh = await resolveScope(input);
    // The same scope may come with newer options, so the fresh result is used. For another scope
    // the old one is returned, because the pages are stored under the old scope's key.
    if (isSameScope(fresh, resolved)) return fresh;
    onScopeChange(fresh);
    return resolved;
  };
  return { ...resolved, queryClient: input.queryClient, current };
}

/**
 * The order of keys counts as a difference, while a key set to undefined equals a missing one.
 */
const isSameScope = (a: ResolvedScope, b: ResolvedScope) =>
  JSON.stringify(a.scope) === JSON.stringify(b.scope);
