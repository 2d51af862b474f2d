import { useTranslationRevision } from '@ui-base/language/locale-context';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import { ConsoleProvider, useConsoleContext } from '@workspace-ui/tasks/console-context';
import { ConsoleInner } from './frame/console-inner';
import type { ConsoleProps } from './options/console-props';
import { consoleRenderErrorTexts } from './texts/console-render-error-texts';

function GuardedConsole(props: ConsoleProps) {
  useTranslationRevision();
  // A console inside another one shares the outer task tracker.
  const hasTracker = useConsoleContext() !== undefined;
  const content = (
    <RequestNotices locale={props.locale} isolateRequests>
      <ConsoleInner host={props} />
    </RequestNotices>
  );
  return (
    <ErrorBoundary
      message={consoleRenderErrorTexts().console}
      fallback={props.slots?.errorFallback}
      resetKeys={[props.scopeKey]}
    >
      {hasTracker ? content : <ConsoleProvider service={props.taskService}>{content}</ConsoleProvider>}
    </ErrorBoundary>
  );
}

/** One pane with two modes: the conversation with the server's bot, and a terminal for `kx` commands. */
export const Console = withMonitoring(GuardedConsole, 'Console');
