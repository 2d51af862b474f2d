/*
 * Small views for the state of a workflow request: its loading indicator, its failure with a retry
 * button, and a notice for a failed action. They hold no state and render what the caller passes
 * in.
 */
import './workflow-views.css';
import { toError } from '@shared/thrown-values';
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import type { RequestState } from '@workspace-ui/context/use-request-state';
import { ErrorNotification } from '@workspace-ui/notices/requests/error-notification';
import { writeFailureTitle } from '@workspace-ui/notices/write-failure';

export interface WorkflowQueryStateProps {
  /**
   * Only these three fields are needed, so a caller can pass a full request state or combine
   * several into one.
   */
  query: Pick<RequestState<unknown>, 'loading' | 'error' | 'retry'>;
  text: { failed: string; retry: string; loading: string };
  showLoading?: boolean;
}

/** Shows that a dialog's request has failed or is running. Renders nothing once the data is there. */
export function WorkflowQueryState({ query, text, showLoading = true }: WorkflowQueryStateProps) {
  // The error is checked first and wins over `loading`. `showLoading` suppresses only the
  // indicator, never a failure.
  if (!query.error) return query.loading && showLoading ? <WorkflowLoading label={text.loading} /> : null;
  return (
    <ErrorContent
      size="compact"
      title={text.failed}
      details={query.error.message}
      actions={
        <Button size="small" onClick={query.retry}>
          {text.retry}
        </Button>
      }
    />
  );
}

/** `title` is for a refusal. A write that the server hasn't confirmed gets another one. */
export function WorkflowErrorNotice({ error, title }: { error: unknown; title: string }) {
  // Lets callers render the notice unconditionally and pass their current error, if there is one.
  if (!error) return null;
  return (
    <ErrorNotification title={writeFailureTitle(error, title)} identity={error} error={error}>
      {toError(error).message}
    </ErrorNotification>
  );
}

/**
 * The icon comes without visible text, so `label` is what names the status for assistive
 * technology.
 */
export function WorkflowLoading({ label }: { label: string }) {
  return (
    <div className="kx-file-browser-workflow__loading" role="status" aria-busy="true" aria-label={label}>
      <LoadingIcon />
    </div>
  );
}
