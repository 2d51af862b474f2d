/*
 * Renders the notice for the session's current problem, and nothing while there is none. A problem
 * is either the string 'save-unanswered' or an object with a `reason`, and the class of that
 * reason decides between a button that loads the latest text and one that copies the error's
 * details. Loading goes through the clipboard first and the session second, and a failure of
 * either step is shown as a message.
 */
import { copyText } from '@ui-base/copying/copy-text';
import { isUnconfirmed } from '@workspace-ui/client/kx-client-error';
import { CopyTextButton } from '@workspace-ui/components/path-copy/copy-text-button';
import { errorDetailsText } from '@workspace-ui/notices/requests/error-details-text';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { writeFailureTitle } from '@workspace-ui/notices/write-failure';
import { Button } from 'antd';
import { DocumentChangedError } from '../model/file-editing-capability';
import type { PreviewSource } from '../model/preview-source';
import { usePreviewTexts } from '../model/preview-texts';
import type { PreviewEditing } from './use-preview-editing';

interface SaveProblemProps {
  source: PreviewSource;
  editing: PreviewEditing;
}

/** Says above the editor why the draft isn't saved, and offers the latest text if someone else has changed it. */
export function SaveProblem({ source, editing: { problem, draft, busy, session } }: SaveProblemProps) {
  const text = usePreviewTexts();
  const [show, notices] = useMessageNotices();
  if (!problem) return null;
  const loadLatest = async () => {
    try {
      // The copy comes first because loading the latest text can replace the draft. If it fails,
      // the early return leaves the session untouched, and the user's text stays in the editor.
      await copyText(draft);
    } catch {
      show('error', { content: text.copyDraftFailed });
      return;
    }
    // The click handler discards this promise with `void`, so a rejection has to be caught here or
    // it would go unhandled.
    await session.loadLatest(source).catch((error) => {
      show('error', { content: errorMessageText(error) ?? text.loadFailed });
    });
  };
  const content = () => {
    if (problem === 'save-unanswered') return <span>{text.saveUnanswered}</span>;
    const { reason } = problem;
    const message = errorMessageText(reason) ?? '';
    // A changed document leaves before the general branch, so this case offers no button for
    // copying error details.
    if (reason instanceof DocumentChangedError)
      return (
        <>
          <span>{message}</span>
          <Button size="small" type="primary" disabled={busy} onClick={() => void loadLatest()}>
            {text.loadLatest}
          </Button>
        </>
      );
    const { copyError, copied, copyFailed } = feedbackLabels();
    return (
      <>
        <span>
          {isUnconfirmed(reason) ? `${text.saveUnanswered} ${message}` : text.saveFailedBecause(message)}
        </span>
        <CopyTextButton
          value={errorDetailsText(writeFailureTitle(reason, text.saveFailed), message, reason)}
          labels={{ idle: copyError, copied, failed: copyFailed }}
        />
      </>
    );
  };
  return (
    <div role="status" className="kx-file-preview__notice kx-file-preview__notice--draft">
      {notices}
      {content()}
    </div>
  );
}
