/*
 * Wraps the browser's content in monitoring, an error boundary and request notices of its own. A
 * change of the root or the current URI resets the boundary, so a render error doesn't outlast a
 * navigation.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import { FileBrowserContent } from './file-browser-content';
import type { FileBrowserProps } from './state/file-browser-props';
import { fileBrowserRenderErrorTexts } from './texts/browser-texts';

/** The server's tree beside a preview of the current node. Its failures stay apart from the host's. */
export const FileBrowser = withMonitoring(function FileBrowser(props: FileBrowserProps) {
  // Called for the new render alone, so the boundary's message follows a change of translations.
  useTranslationRevision();
  return (
    <ErrorBoundary
      message={fileBrowserRenderErrorTexts().browser}
      fallback={props.slots?.errorFallback}
      resetKeys={[props.rootUri, props.uri]}
    >
      <RequestNotices isolateRequests locale={props.locale}>
        <FileBrowserContent {...props} />
      </RequestNotices>
    </ErrorBoundary>
  );
}, 'FileBrowser');
