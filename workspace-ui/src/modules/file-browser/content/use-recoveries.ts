import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isServerOutage, outageDelay } from '@workspace-ui/client/kx-client-error';
import { withSignal } from '@workspace-ui/client/request-options';
import { readStat } from '@workspace-ui/server/files';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PreviewState } from './preview-session';

interface RecoveryOptions {
  client: KxClient | undefined;
  uri: string | null;
  requestOptions: RequestOptions;
}

const FIRST_DELAY_MS = 5000;

/** Counts how often the server was back after the preview had failed to load for want of it. */
export function useRecoveries({ client, uri, requestOptions }: RecoveryOptions, state: PreviewState): number {
  const [recoveries, setRecoveries] = useState(0);
  const isOut = isServerOutage(state.error);
  const requestedDelay = outageDelay(state.error, 0);
  const hasContent = state.content !== undefined;
  // A file that fails again although the server is back is tried less and less often.
  const delay = useRef(FIRST_DELAY_MS);
  useEffect(() => {
    if (hasContent) delay.current = FIRST_DELAY_MS;
  }, [hasContent]);

  const isBack = useEffectEvent(async (signal: AbortSignal) => {
    if (!client || !uri) return false;
    return readStat(client, uri, withSignal(requestOptions, signal)).then(
      () => true,
      (error) => !signal.aborted && !isServerOutage(error),
    );
  });

  useEffect(() => {
    if (!isOut) return;
    const controller = new AbortController();
    const pause = Math.max(delay.current, requestedDelay);
    const timer = setInterval(async () => {
      if (!(await isBack(controller.signal)) || controller.signal.aborted) return;
      delay.current *= 2;
      setRecoveries((count) => count + 1);
    }, pause);
    return () => {
      clearInterval(timer);
      controller.abort();
    };
  }, [isOut, requestedDelay]);

  return recoveries;
}
