/*
 * Wraps the console in a locale provider, an error boundary and monitoring. The boundary sits
 * inside the provider and around the whole inner view, so a rendering error there shows the
 * fallback instead of taking down the page around it.
 */
import { LocaleProvider, useTranslationRevision } from '@ui-base/language/locale-context';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { CommandConsoleInner } from './command-console-inner';
import type { CommandConsoleProps } from './command-console-props';
import { commandRenderErrorTexts } from './command-console-texts';

/**
 * Only slots and locale are used at this level; everything else goes on to the inner view.
 */
function GuardedCommandConsole({ slots, locale, ...view }: CommandConsoleProps) {
  useTranslationRevision();
  return (
    <LocaleProvider locale={locale}>
      <ErrorBoundary
        monitoringRegion="record"
        message={commandRenderErrorTexts().console}
        fallback={slots?.errorFallback}
      >
        <CommandConsoleInner {...view} />
      </ErrorBoundary>
    </LocaleProvider>
  );
}

/** Output records above a command input with completion. The caller owns the text, the records and the history. */
export const CommandConsole = withMonitoring(GuardedCommandConsole, 'CommandConsole');
