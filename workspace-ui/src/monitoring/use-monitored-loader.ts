import { useLayoutEffect, useMemo, useState } from 'react';
import { LazyLoadMonitor, type LazyLoadStage } from './lazy-load-monitor';
import { useMonitoringEnabled, useMonitoringFlow, useMonitoringFrame } from './monitoring-context';

/** The load function, reported under its stage. `caught` is for the trap around what it loads. */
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
