import './create-directory-dialog.css';
import { Button } from '@ui-base/controls/primitives/button';
import { childDirectoryUri } from '@ui-base/resource-uri/child-directory';
import { useSubmission } from '@ui-base/state/use-submission';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import { endNoticeOf, useEndNotice } from '@workspace-ui/notices/use-end-notice';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { type FormEvent, type RefObject, useEffect, useId, useRef, useState } from 'react';
import { directoryCheckMessage } from './directory-permission';

export interface CreateDirectoryOperations {
  /** Resolves to the URI of the new directory. */
  createDirectory?(parentUri: string, name: string): Promise<string>;
  refresh?(parentUri: string): Promise<unknown>;
}

interface CreateDirectoryDialogProps {
  parentUri: string;
  operations: CreateDirectoryOperations;
  labels: InteractionTexts;
  triggerRef?: RefObject<HTMLElement | null>;
  onClose(): void;
  onCreated(uri: string): void;
}

export function CreateDirectoryDialog(props: CreateDirectoryDialogProps) {
  const { parentUri, operations, labels, triggerRef, onClose, onCreated } = props;
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  const [name, setName] = useState('');
  const { busy, failure, setFailure, run } = useSubmission();
  const tellEnd = useEndNotice();

  useEffect(() => {
    if (failure && !busy) input.current?.focus();
  }, [failure, busy]);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // React would pass the event through the portal to the card that opened the picker.
    event.stopPropagation();
    const { createDirectory, refresh } = operations;
    if (!createDirectory) return;
    void run(async (signal) => {
      // Throws for an invalid name, before anything is sent.
      childDirectoryUri(parentUri, name);
      const notice = endNoticeOf(`${labels.directoryCreateConfirm} ${name}`);
      const uri = await tellEnd(createDirectory(parentUri, name), () => !signal.aborted, notice);
      if (!signal.aborted) onCreated(uri);
      // The directory exists, whether or not the tree can be refreshed.
      refresh?.(parentUri).catch(() => {});
    });
  };

  return (
    <Dialog
      open
      title={labels.directoryCreateTitle}
      triggerRef={triggerRef}
      initialFocusRef={input}
      maskClosable={false}
      onClose={onClose}
    >
      <form noValidate className="kx-halvet-bot__create-directory" onSubmit={submit}>
        <h2 className="kx-halvet-bot__create-directory-title">{labels.directoryCreateTitle}</h2>
        <p>{labels.directoryParent(parentUri)}</p>
        <FormField
          id={id}
          label={labels.directoryName}
          description={labels.directoryNameHint}
          error={
            failure &&
            writeFailureText(
              failure.cause,
              directoryCheckMessage(failure.cause, labels, 'directoryCreateFailed'),
            )
          }
        >
          {(control) => (
            <TextInput
              {...control}
              ref={input}
              name="directory-name"
              required
              autoComplete="off"
              autoCorrect="off"
              autoCapitalize="off"
              spellCheck={false}
              disabled={busy}
              value={name}
              onChange={(event) => {
                setName(event.target.value);
                setFailure(undefined);
              }}
            />
          )}
        </FormField>
        <div className="kx-halvet-bot__create-directory-actions">
          <Button variant="text" onClick={onClose}>
            {busy ? feedbackLabels().close : labels.cancel}
          </Button>
          <Button type="submit" variant="primary" loading={busy}>
            {labels.directoryCreateConfirm}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}
