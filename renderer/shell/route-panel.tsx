import type { AppRoute } from '@renderer/state/app-state';
import { SurfaceActiveScope } from '@ui-base/surface/surface-active';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import type { ReactNode } from 'react';

/** A page that stays as it was left while another one is shown. If it breaks, the way to the others stays. */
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
