import { useEffectEvent, useLayoutEffect } from 'react';
import type { MonitoredOperation } from './monitored-operation';

/** Reports the operation as ready once its result is rendered, before the screen is painted. */
export function useOperationReady(
  operation: MonitoredOperation | undefined,
  ready: boolean,
  payload: () => Record<string, unknown>,
): void {
  const readPayload = useEffectEvent(payload);
  useLayoutEffect(() => {
    if (ready) operation?.ready(readPayload());
  }, [operation, ready]);
}
