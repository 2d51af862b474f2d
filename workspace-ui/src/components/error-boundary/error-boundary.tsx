/*
 * Confines a render error to its region, reports it to monitoring and shows a fallback in place of
 * the content. The class in the core catches the error; the component here chooses the fallback
 * and puts the error handler together. The fallback travels down through a context, so a nested
 * boundary without one of its own uses that of its nearest ancestor. The built-in view appears
 * when none is in force.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { translate } from '@workspace-ui/i18n/translate';
import { useMonitoringFlow, useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { createContext, type ReactNode, useContext } from 'react';
import {
  ErrorBoundaryCore,
  type ErrorBoundaryCoreProps,
  type ErrorFallback,
  logError,
} from './error-boundary-core';

export interface ErrorBoundaryProps extends Omit<ErrorBoundaryCoreProps, 'fallback'> {
  /** Title of the built-in view. */
  message?: string;
  /** Also applies to nested boundaries. Null renders nothing. */
  fallback?: ErrorFallback;
  /** The region of the enclosing component that a failure is reported for. */
  monitoringRegion?: string;
}

const FallbackContext = createContext<ErrorFallback | undefined>(undefined);

/** Keeps a render error in one region from taking down its neighbours. */
export function ErrorBoundary({
  message,
  fallback,
  monitoringRegion,
  onError = logError,
  ...core
}: ErrorBoundaryProps) {
  const enclosing = useContext(FallbackContext);
  // Only undefined falls through to the enclosing fallback. Null is a choice of its own, so `??`
  // would wrongly replace it.
  const inForce = fallback === undefined ? enclosing : fallback;
  const frame = useMonitoringFrame();
  const flow = useMonitoringFlow();
  // A caller's `onError` takes the place of the console logging, not of the monitoring, which is
  // told first.
  const report: typeof onError = (error, info) => {
    frame?.renderError(error, info.componentStack, monitoringRegion, flow);
    onError(error, info);
  };
  const builtIn = (retry: () => void) => <CrashedRegion message={message} onRetry={retry} />;
  return (
    <FallbackContext value={inForce}>
      <ErrorBoundaryCore {...core} onError={report} fallback={inForce === undefined ? builtIn : inForce} />
    </FallbackContext>
  );
}

function CrashedRegion({ message, onRetry }: { message?: ReactNode; onRetry(): void }) {
  // Renders the view again when the language changes, since `translate` is a plain call.
  useTranslationRevision();
  return (
    <ErrorContent
      size="compact"
      illustration="crash"
      className="kx-error-boundary"
      title={message ?? translate('error_boundary_en_us_failed', '此区域暂时无法显示。')}
      actions={
        <Button size="small" onClick={onRetry}>
          {translate('error_boundary_en_us_retry', '重试显示')}
        </Button>
      }
    />
  );
}
