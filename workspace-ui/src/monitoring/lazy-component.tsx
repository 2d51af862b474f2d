import { markFault } from '@workspace-ui/client/fault';
import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import type { LazyLoadStage } from './lazy-load-monitor';
import { LoadErrorTrap } from './load-error-trap';
import { useMonitoredLoader } from './use-monitored-loader';

export interface LazyComponentProps<P extends object> {
  load: () => Promise<{ default?: ComponentType<P> }>;
  contentProps: P;
  fallback?: ReactNode;
  /** The stage name under which the load is reported, if any. */
  monitoringTarget?: LazyLoadStage;
}

/** Loads a component on demand. A load failure goes to the enclosing error boundary. */
export function LazyComponent<P extends object>({ load, monitoringTarget, ...view }: LazyComponentProps<P>) {
  const loader = useMonitoredLoader(() => loadView(load), monitoringTarget);
  return (
    <LoadErrorTrap caught={loader.caught}>
      <LoadedView {...view} load={loader.load} />
    </LoadErrorTrap>
  );
}

interface LoadedViewProps<P> {
  load: () => Promise<ComponentType<P>>;
  contentProps: P;
  fallback?: ReactNode;
}

/** Avoids React's `lazy`, which delays a view by about 300 ms once the fallback has been shown. */
function LoadedView<P extends object>({ load, contentProps, fallback }: LoadedViewProps<P>) {
  const [{ View, failure }, setLoaded] = useState<{ View?: ComponentType<P>; failure?: { error: unknown } }>(
    {},
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: loaded once
  useEffect(() => {
    load().then(
      (View) => setLoaded({ View }),
      (error) => setLoaded({ failure: { error } }),
    );
  }, []);
  if (failure) throw failure.error;
  return View ? <View {...contentProps} /> : fallback;
}

async function loadView<P extends object>(load: LazyComponentProps<P>['load']): Promise<ComponentType<P>> {
  const { default: view } = await load();
  if (view) return view;
  const error = new Error('Required component export is missing');
  throw markFault(error, 'configuration', 'RESOURCE_EXPORT_INVALID');
}
