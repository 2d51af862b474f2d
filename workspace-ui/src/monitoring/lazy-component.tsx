import { markFault } from '@workspace-ui/client/fault';
import { type ComponentType, lazy, type ReactNode, Suspense, useState } from 'react';
import { ErrorTrap } from './error-trap';
import type { LazyLoadStage } from './lazy-load-monitor';
import { useMonitoredLoader } from './use-monitored-loader';

export interface LazyComponentProps<P extends object> {
  load: () => Promise<{ default?: ComponentType<P> }>;
  contentProps: P;
  fallback?: ReactNode;
  /** Under which name the loading is reported, if at all. */
  monitoringTarget?: LazyLoadStage;
}

/** A view whose code comes when it is needed. A failure to load it goes to the enclosing error boundary. */
export function LazyComponent<P extends object>({
  load,
  contentProps,
  fallback,
  monitoringTarget,
}: LazyComponentProps<P>) {
  const loader = useMonitoredLoader(() => loadView(load), monitoringTarget);
  const [Content] = useState(() => lazy(loader.load));
  return (
    <ErrorTrap onError={loader.caught}>
      <Suspense fallback={fallback}>
        <Content {...contentProps} />
      </Suspense>
    </ErrorTrap>
  );
}

async function loadView<P>(load: LazyComponentProps<P & object>['load']) {
  const { default: view } = await load();
  if (view) return { default: view };
  const error = new Error('Required component export is missing');
  throw markFault(error, 'configuration', 'RESOURCE_EXPORT_INVALID');
}
