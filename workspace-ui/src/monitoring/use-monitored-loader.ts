import { useLayoutEffect, useMemo, useState } from 'react';
import { LazyLoadMonitor, type LazyLoadStage } from './lazy-load-monitor';
import { useMonitoringEnabled, useMonitoringFlow, useMonitoringFrame } from './monitoring-context';

/**
 * Wraps a load function to report under its stage. Pass `caught` to the `LoadErrorTrap` around the loaded
 * view.
 */
export function useMonitoredLoader<T>(load: () => Promise<T>, stage?: LazyLoadStage) {
  const frame = useMonitoringFrame();
  const flow = useMonitoringFlow();
  const enabled = useMonitoringEnabled();
  const [monitor] = useState(() => frame && stage && new LazyLoadMonitor(frame, stage));
  useLayoutEffect(() => monitor?.mount(), [monitor]);
  return useMemo(
    () => ({
      load: () => (enabled && monitor ? monitor.watch(load, flow) : load()),
      caught: (error: unknown) => monitor?.caught(error),
    }),
    [monitor, load, flow, enabled],
  );
}
