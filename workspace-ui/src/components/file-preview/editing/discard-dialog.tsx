import './editing-dialogs.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { type RefObject, useId } from 'react';
import { usePreviewTexts } from '../model/preview-texts';

interface DiscardDialogProps {
  /** The draft is being saved, and isn't lost. */
  saving: boolean;
  triggerRef: RefObject<HTMLElement | null>;
  onAnswer(discard: boolean): void;
}

export function DiscardDialog({ saving, triggerRef, onAnswer }: DiscardDialogProps) {
  const text = usePreviewTexts();
  const descriptionId = useId();
  return (
    <Dialog
      open
      showTitle
      title={saving ? text.leaveSavingTitle : text.discardTitle}
      className="kx-file-preview-version-note"
      style={{ width: 420 }}
      maskClosable={false}
      triggerRef={triggerRef}
      onClose={() => onAnswer(false)}
    >
      <p id={descriptionId} className="kx-file-preview-version-note__description">
        {saving ? text.leaveSavingDescription : text.discardDescription}
      </p>
      <div className="kx-file-preview-version-note__actions">
        <Button data-autofocus aria-describedby={descriptionId} onClick={() => onAnswer(false)}>
          {text.keepEditing}
        </Button>
        <Button variant="primary" onClick={() => onAnswer(true)}>
          {saving ? text.leaveSaving : text.discardDraft}
        </Button>
      </div>
    </Dialog>
  );
}
