/*
 * Shows a failed part's title with a button to retry, and raises an error notification for the
 * same failure.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';
import { ErrorNotification } from '@workspace-ui/notices/requests/error-notification';
import { usePreviewTexts } from '../model/preview-texts';

interface RetryNoticeProps {
  title: string;
  /**
   * The object itself is the notification's identity, while its `error` gives the message, so two
   * failure objects that carry the same error still have different identities.
   */
  failure: { error: unknown };
  onRetry(): void;
}

/** Reports a part of the editor that failed to load. The retry button outlasts the notification. */
export function RetryNotice({ title, failure, onRetry }: RetryNoticeProps) {
  const text = usePreviewTexts();
  return (
    <div className="kx-file-preview__notice">
      <ErrorNotification title={title} identity={failure} error={failure.error}>
        {errorMessageText(failure.error)}
      </ErrorNotification>
      {title}
      <Button size="small" title={title} onClick={onRetry}>
        {text.retry}
      </Button>
    </div>
  );
}
