import './editing-dialogs.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { type RefObject, useId } from 'react';
import { usePreviewTexts } from '../model/preview-texts';

interface DiscardDialogProps {
  triggerRef: RefObject<HTMLElement | null>;
  onAnswer(discard: boolean): void;
}

export function DiscardDialog({ triggerRef, onAnswer }: DiscardDialogProps) {
  const text = usePreviewTexts();
  const descriptionId = useId();
  return (
    <Dialog
      open
      showTitle
      title={text.discardTitle}
      className="kx-file-preview-version-note"
      style={{ width: 420 }}
      maskClosable={false}
      triggerRef={triggerRef}
      onClose={() => onAnswer(false)}
    >
      <p id={descriptionId} className="kx-file-preview-version-note__description">
        {text.discardDescription}
      </p>
      <div className="kx-file-preview-version-note__actions">
        <Button data-autofocus aria-describedby={descriptionId} onClick={() => onAnswer(false)}>
          {text.keepEditing}
        </Button>
        <Button variant="primary" onClick={() => onAnswer(true)}>
          {text.discardDraft}
        </Button>
      </div>
    </Dialog>
  );
}
