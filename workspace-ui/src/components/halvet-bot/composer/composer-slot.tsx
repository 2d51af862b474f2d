/*
 * Puts the composer on the page without its editor code, which a dynamic import fetches. Until
 * that arrives, a placeholder shows the hint, so the reason for a disabled composer can already be
 * read. The error boundary encloses both the loading and the loaded view, and the props go to the
 * view unchanged.
 */
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { useBotRenderErrorTexts } from '../texts/render-error-texts';
import { ComposerHint } from './composer-hint';
import type { HalvetBotComposerProps } from './composer-props';

/**
 * Lazy loading in React works with a `default` export, so the named one is passed on under that
 * key.
 */
const loadView = async () => ({ default: (await import('./composer-view')).HalvetBotComposerView });

/** The composer. Its code, which includes the rich text editor, loads when it is first shown. */
export function HalvetBotComposerSlot(props: HalvetBotComposerProps) {
  const errorTexts = useBotRenderErrorTexts();
  const placeholder = (
    <div className="kx-halvet-bot__composer kx-halvet-bot__composer--loading">
      <ComposerHint disabled={props.disabled} disabledReason={props.disabledReason} />
    </div>
  );
  return (
    <ErrorBoundary
      message={errorTexts.composer}
      fallback={props.slots?.errorFallback}
      monitoringRegion="composer"
    >
      <LazyComponent
        load={loadView}
        contentProps={props}
        monitoringTarget="halvet_bot_composer_load"
        fallback={placeholder}
      />
    </ErrorBoundary>
  );
}
