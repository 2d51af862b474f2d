import { copyText } from '@ui-base/copying/copy-text';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { Button } from 'antd';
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
      await copyText(draft);
    } catch {
      show('error', { content: text.copyDraftFailed });
      return;
    }
    await session.loadLatest(source);
  };
  return (
    <div role="status" className="kx-file-preview__notice kx-file-preview__notice--draft">
      {notices}
      <span>{problem === 'save-unanswered' ? text.saveUnanswered : problem.message}</span>
      {problem !== 'save-unanswered' && (
        <Button size="small" type="primary" disabled={busy} onClick={() => void loadLatest()}>
          {text.loadLatest}
        </Button>
      )}
    </div>
  );
}
