/*
 * Puts the tabbed panel inside monitoring, an error boundary and the request notices. The locale
 * is settled first and handed to the notices, while the remaining props pass through to the tabbed
 * panel.
 */
import { useUiLocale } from '@ui-base/language/locale-context';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { withMonitoring } from '@workspace-ui/monitoring/with-monitoring';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import type { FilePreviewProps } from './file-preview-props';
import { renderErrorTexts } from './model/preview-texts';
import { TabbedPreview } from './tabbed-preview';

/** The preview panel: shows files, directory summaries and a host's own views in tabs, and edits text files. */
export const FilePreview = withMonitoring(GuardedPreview, 'FilePreview');

/**
 * The reset keys hold the active key and the tab keys, so new content under an unchanged key
 * doesn't alter them. The boundary encloses the notices too, so it also catches what they throw
 * while rendering.
 */
function GuardedPreview({ slots, locale: givenLocale, ...panel }: FilePreviewProps) {
  const locale = useUiLocale(givenLocale);
  return (
    <ErrorBoundary
      message={renderErrorTexts().preview}
      fallback={slots?.errorFallback}
      resetKeys={[panel.activeKey, ...panel.tabs.map(({ key }) => key)]}
    >
      <RequestNotices locale={locale}>
        <TabbedPreview {...panel} />
      </RequestNotices>
    </ErrorBoundary>
  );
}
