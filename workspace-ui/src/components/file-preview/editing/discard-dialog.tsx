import './editing-dialogs.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { type RefObject, useId } from 'react';
import { usePreviewTexts } from '../model/preview-texts';

interface DiscardDialogProps {
  /** What is lost: the changes in the editor, the draft that it left, or nothing, as they are being saved. */
  loss: 'changes' | 'draft' | 'none';
  triggerRef: RefObject<HTMLElement | null>;
  onAnswer(discard: boolean): void;
}

export function DiscardDialog({ loss, triggerRef, onAnswer }: DiscardDialogProps) {
  const text = usePreviewTexts();
  const { title, description, stay, leave } = {
    changes: {
      title: text.discardTitle,
      description: text.discardDescription,
      stay: text.keepEditing,
      leave: text.discardDraft,
    },
    draft: {
      title: text.dropDraftTitle,
      description: text.dropDraftDescription,
      stay: text.keepDraft,
      leave: text.dropDraft,
    },
    none: {
      title: text.leaveSavingTitle,
      description: text.leaveSavingDescription,
      stay: text.keepEditing,
      leave: text.leaveSaving,
    },
  }[loss];
  const descriptionId = useId();
  return (
    <Dialog
      open
      showTitle
      title={title}
      className="kx-file-preview-version-note"
      style={{ width: 420 }}
      maskClosable={false}
      triggerRef={triggerRef}
      onClose={() => onAnswer(false)}
    >
      <p id={descriptionId} className="kx-file-preview-version-note__description">
        {description}
      </p>
      <div className="kx-file-preview-version-note__actions">
        <Button data-autofocus aria-describedby={descriptionId} onClick={() => onAnswer(false)}>
          {stay}
        </Button>
        <Button variant="primary" onClick={() => onAnswer(true)}>
          {leave}
        </Button>
      </div>
    </Dialog>
  );
}
