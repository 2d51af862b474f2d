import type { AppRoute } from '@renderer/state/app-state';
import { SurfaceActiveScope } from '@ui-base/surface/surface-active';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import type { ReactNode } from 'react';

/**
 * Keeps a page mounted while another is shown. Its error boundary leaves the navigation usable if it fails.
 */
export function RoutePanel({
  route,
  active,
  children,
}: {
  route: AppRoute;
  active: boolean;
  children: ReactNode;
}) {
  return (
    <div className="kx-shell__panel" data-route-panel={route} hidden={!active}>
      <SurfaceActiveScope active={active}>
        <ErrorBoundary>{children}</ErrorBoundary>
      </SurfaceActiveScope>
    </div>
  );
}
