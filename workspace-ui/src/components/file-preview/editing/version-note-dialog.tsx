/*
 * Asks for a note on a version in a modal form and hands it to the owner. The text lives in local
 * state until the form is submitted; then `onConfirm` gets it trimmed. `onClose` serves both the
 * dialog and the cancel button. The component is open for as long as it is mounted and doesn't
 * close itself, so the owner has to unmount it after either callback.
 */
import './editing-dialogs.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Input } from 'antd';
import { type RefObject, useId, useState } from 'react';
import { usePreviewTexts } from '../model/preview-texts';

interface VersionNoteDialogProps {
  triggerRef: RefObject<HTMLElement | null>;
  onClose(): void;
  onConfirm(note: string): void;
}

const MAX_NOTE_LENGTH = 1000;

export function VersionNoteDialog({ triggerRef, onClose, onConfirm }: VersionNoteDialogProps) {
  const text = usePreviewTexts();
  const fieldId = useId();
  const [note, setNote] = useState('');
  return (
    <Dialog
      open
      showTitle
      title={text.versionNoteTitle}
      className="kx-file-preview-version-note"
      maskClosable={false}
      triggerRef={triggerRef}
      onClose={onClose}
    >
      <form
        className="kx-file-preview-version-note__form"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load a page.
          event.preventDefault();
          // The note is optional: a blank one is confirmed as an empty string.
          onConfirm(note.trim());
        }}
      >
        <FormField id={fieldId} label={text.versionNoteLabel}>
          {(control) => (
            <Input.TextArea
              {...control}
              data-autofocus
              rows={4}
              maxLength={MAX_NOTE_LENGTH}
              placeholder={text.versionNotePlaceholder}
              value={note}
              onChange={(event) => setNote(event.target.value)}
            />
          )}
        </FormField>
        <div className="kx-file-preview-version-note__actions">
          <Button variant="text" onClick={onClose}>
            {text.versionNoteCancel}
          </Button>
          <Button type="submit" variant="primary">
            {text.versionNoteConfirm}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
