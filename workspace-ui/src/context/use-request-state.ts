/*
 * Loads data through a client and returns it with loading, error and retry. The inputs and the
 * last retry are memoised into a `load` object whose identity stands for one request. An effect
 * starts the loader for each new `load` and stores the outcome tagged with it; rendering then
 * accepts an outcome only if its tag is the current `load`. This is why changed inputs hide old
 * data at once, without a state reset.
 */
import { toError } from '@shared/thrown-values';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { joinSignals } from '@workspace-ui/client/request-options';
import { attachSpansToData } from '@workspace-ui/monitoring/data-spans';
import {
  type MonitoredOperation,
  type OperationName,
  startMonitoredOperation,
} from '@workspace-ui/monitoring/monitored-operation';
import { useOperationReady } from '@workspace-ui/monitoring/use-operation-ready';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useRequestSignal } from './provider-context';
import { useClient } from './use-client';
import { useRequestOptions } from './use-request-options';

/** Memoise the loader: another function is another request. */
export type RequestLoader<T> = (client: KxClient, options: RequestOptions) => Promise<T>;

export interface RequestStateOptions<T> {
  requestOptions?: RequestOptions;
  /**
   * While false, no request starts and `loading` is false too.
   */
  enabled?: boolean;
  /** Raising it loads again. */
  generation?: number;
  operation?: OperationName;
  isEmpty?(data: T): boolean;
  /** The loader calls a host's data source, whose requests the monitoring can't see. */
  opaqueHost?: boolean;
}

export interface RequestState<T> {
  data?: T;
  loading: boolean;
  error?: Error;
  retry(): void;
  /** Returns the latest load for the current inputs, running or settled. */
  readPending(): Promise<T> | undefined;
}

interface Outcome<T> {
  /**
   * The request that this outcome belongs to, compared by identity.
   */
  load: object;
  data?: T;
  error?: Error;
  operation?: MonitoredOperation;
}

/** Runs one small server read. A result of earlier inputs is never returned, and failures raise no notice. */
export function useRequestState<T>(
  loader: RequestLoader<T>,
  {
    requestOptions,
    enabled = true,
    generation = 0,
    operation: name,
    isEmpty,
    opaqueHost,
  }: RequestStateOptions<T> = {},
): RequestState<T> {
  const client = useClient('local');
  const options = useRequestOptions(requestOptions);
  const providerSignal = useRequestSignal();
  const inputs = useMemo(
    () => ({ client, loader, options, providerSignal, enabled, generation }),
    [client, loader, options, providerSignal, enabled, generation],
  );
  // Each retry stores a new object, which renews `load` even though the inputs are the same. The
  // error is kept for the monitoring of the next attempt.
  const [retried, setRetried] = useState<{ inputs: object; error?: Error }>();
  const load = useMemo(() => ({ inputs, retried }), [inputs, retried]);
  const [outcome, setOutcome] = useState<Outcome<T>>();
  const pending = useRef<{ load: object; promise: Promise<T> }>(undefined);

  useEffect(() => {
    const { client, loader, options, providerSignal, enabled } = load.inputs;
    if (!enabled) return;
    if (!client) return setOutcome({ load, error: new Error('QuorindaleProvider is required') });
    const controller = new AbortController();
    const signal = joinSignals(controller.signal, options.signal, providerSignal);
    // After the inputs change, the stored retry belongs to an earlier request, so its error is
    // ignored.
    const retryError = load.retried?.inputs === load.inputs ? load.retried.error : undefined;
    const operation = name && startMonitoredOperation(client, name, signal, { retryError });
    if (opaqueHost) operation?.span.gap('opaque-host-service');
    // The async wrapper turns a synchronous throw in the loader into a rejection, so it reaches
    // the handler below instead of escaping from the effect.
    const run = async () => loader(operation?.client(client) ?? client, { ...options, signal });
    const promise = run();
    pending.current = { load, promise };
    promise.then(
      (data) => {
        // A loader may ignore the signal and still settle, so an aborted load is dropped here as
        // well.
        if (signal.aborted) return;
        if (operation) attachSpansToData(operation.span.binding, data, [operation.span]);
        setOutcome({ load, data, operation });
      },
      (error) => {
        if (signal.aborted) return;
        operation?.fail(error, 'protocol');
        setOutcome({ load, error: toError(error) });
      },
    );
    // Runs before the next load starts and on unmount, so at most one load of this hook is left
    // unaborted.
    return () => {
      pending.current = undefined;
      controller.abort();
    };
  }, [load, name, opaqueHost]);

  // On the first render after a change, `outcome` still holds the earlier result. The comparison
  // discards it before the effect has even run.
  const current = outcome?.load === load ? outcome : undefined;
  const { data, error, operation } = current ?? {};
  useOperationReady(operation, true, () => ({ empty: data !== undefined && isEmpty?.(data) === true }));
  const retry = useCallback(() => setRetried({ inputs, error }), [inputs, error]);
  const readPending = useCallback(
    () => (pending.current?.load === load ? pending.current.promise : undefined),
    [load],
  );
  // Derived, not stored, so it is already true in the render that brings new inputs.
  const loading = enabled && !current;
  return useMemo(
    () => ({ data, loading, error, retry, readPending }),
    [data, loading, error, retry, readPending],
  );
}
