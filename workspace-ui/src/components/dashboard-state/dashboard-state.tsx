import './dashboard-state.css';
import '@ui-base/theme/visually-hidden.css';
import { Button } from '@ui-base/controls/primitives/button';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import type { ReactNode } from 'react';

export interface LoadState {
  loading?: boolean;
  error?: Error | null;
  onRetry?(): void;
}

interface DashboardStateProps {
  state?: LoadState;
  text: { failed: string; retry: string; loading: string };
  skeletonRows: number;
  errorSize?: 'compact' | 'inline-card';
  /** Shown when the load has succeeded and there is nothing to list. */
  children?: ReactNode;
}

/** Stands in for a dashboard section that has nothing to show: its failure, a skeleton, or its empty state. */
export function DashboardState({
  state = {},
  text,
  skeletonRows,
  errorSize = 'compact',
  children,
}: DashboardStateProps) {
  const { loading, error, onRetry } = state;
  if (error) {
    const retry = (
      <Button size="small" disabled={!onRetry} onClick={() => onRetry?.()}>
        {text.retry}
      </Button>
    );
    return (
      <div className="kx-dashboard-state">
        <ErrorContent size={errorSize} title={text.failed} details={error.message} actions={retry} />
      </div>
    );
  }
  if (!loading) return <div className="kx-dashboard-state">{children}</div>;
  return (
    <div className="kx-dashboard-state kx-dashboard-state--loading" role="status" aria-busy="true">
      <span className="kx-visually-hidden">{text.loading}</span>
      {Array.from({ length: skeletonRows }, (_, row) => row).map((row) => (
        <span key={row} className="kx-dashboard-state__bar" />
      ))}
    </div>
  );
}
