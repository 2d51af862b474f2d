import { createKxClient } from '@workspace-ui/client/create-kx-client';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { type ReportFailure, withFailureReporting } from '@workspace-ui/client/scoped/failure-reporting';
import { instrumentClient } from '@workspace-ui/monitoring/instrument-client';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { useContext, useLayoutEffect, useMemo, useRef } from 'react';
import { ProviderContext } from './provider-context';
import { RequestNoticesContext } from './request-notices-context';

/**
 * Returns the nearest provider's client, or undefined without a provider. Failed requests go to
 * `onRequestError`, or else show a notice. Pass `'local'` to show errors yourself.
 */
export function useClient(mode: 'default' | 'local' = 'default'): KxClient | undefined {
  const { client, base, onRequestError } = useContext(ProviderContext);
  const { publish, errors } = useContext(RequestNoticesContext) ?? {};
  const frame = useMonitoringFrame();
  const host = useRef(onRequestError);
  useLayoutEffect(() => {
    host.current = onRequestError;
  });
  const hasHostHandler = onRequestError !== undefined;
  const reported = errors?.reported;

  return useMemo(() => {
    const reportToHost: ReportFailure = (failure) => {
      if (failure.error instanceof Object) reported?.add(failure.error);
      host.current?.(failure);
    };
    const report = hasHostHandler ? reportToHost : publish;
    const shouldReport = client && report && mode === 'default';
    const reporting = shouldReport ? withFailureReporting(client, report, base.signal) : client;
    return reporting && frame ? instrumentClient(reporting, frame) : reporting;
  }, [client, base.signal, hasHostHandler, publish, reported, mode, frame]);
}

let unscoped: KxClient | undefined;

/** For a component that also works outside a provider, and shows its failures itself. */
export function useClientOrDefault(): KxClient {
  const client = useClient('local');
  if (client) return client;
  unscoped ??= createKxClient();
  return unscoped;
}
