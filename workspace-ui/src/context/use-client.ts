import { createKxClient } from '@workspace-ui/client/create-kx-client';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { type ReportFailure, withFailureReporting } from '@workspace-ui/client/scoped/failure-reporting';
import { instrumentClient } from '@workspace-ui/monitoring/instrument-client';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { useContext, useLayoutEffect, useMemo, useRef } from 'react';
import { ProviderContext } from './provider-context';
import { RequestNoticesContext } from './request-notices-context';

/**
 * The nearest provider's client, or nothing without a provider. What fails is told by the host or by a notice;
 * a component that shows it in place asks for the `local` one.
 */
export function useClient(mode: 'default' | 'local' = 'default'): KxClient | undefined {
  const { client, base, onRequestError } = useContext(ProviderContext);
  const { publish, errors } = useContext(RequestNoticesContext) ?? {};
  const frame = useMonitoringFrame();
  const host = useRef(onRequestError);
  useLayoutEffect(() => {
    host.current = onRequestError;
  });
  const isToldByHost = onRequestError !== undefined;
  const reported = errors?.reported;

  return useMemo(() => {
    const tellHost: ReportFailure = (failure) => {
      if (failure.error instanceof Object) reported?.add(failure.error);
      host.current?.(failure);
    };
    const report = isToldByHost ? tellHost : publish;
    const isTold = client && report && mode === 'default';
    const told = isTold ? withFailureReporting(client, report, base.signal) : client;
    return told && frame ? instrumentClient(told, frame) : told;
  }, [client, base.signal, isToldByHost, publish, reported, mode, frame]);
}

let unscoped: KxClient | undefined;

/** For a component that also works outside a provider, and shows its failures itself. */
export function useClientOrDefault(): KxClient {
  const client = useClient('local');
  if (client) return client;
  unscoped ??= createKxClient();
  return unscoped;
}
