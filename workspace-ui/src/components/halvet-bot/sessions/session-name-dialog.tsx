/*
 * Runs one rename or deletion from question to result. Submitting starts a run of `useSubmission`,
 * which supplies the busy state and the failure, and inside it `send` calls the host's handler.
 * Success closes the dialog, while a failure leaves it open with the error shown, ready for
 * another attempt. Both kinds share this path and differ in their texts, their content and the
 * element that gets the focus first.
 */
import { type SessionOwner, sessionOwnerOf } from '@shared/agents/session-owner';
import { Button } from '@ui-base/controls/primitives/button';
import { useSubmission } from '@ui-base/state/use-submission';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import { endNoticeOf, useEndNotice } from '@workspace-ui/notices/use-end-notice';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { type FormEvent, type RefObject, useId, useRef, useState } from 'react';
import type { BotTexts } from '../texts/halvet-bot-texts';
import type { SessionHeaderModel, SessionHistoryItem } from './session-header-model';

export type SessionActionKind = 'rename' | 'remove';

interface SessionNameDialogProps {
  kind: SessionActionKind;
  session: SessionHistoryItem;
  sessions: SessionHeaderModel;
  texts: BotTexts;
  triggerRef: RefObject<HTMLElement | null>;
  onClose(): void;
}

/**
 * Handed to the input, so it counts the text as typed, including outer spaces that are trimmed
 * later.
 */
const MAX_NAME_LENGTH = 80;

/** Asks for the new name of a session, or for consent to delete it. */
export function SessionNameDialog({
  kind,
  session,
  sessions,
  texts,
  triggerRef,
  onClose,
}: SessionNameDialogProps) {
  const isRename = kind === 'rename';
  // Derived from the id alone. Without an owner the question has no extra notice.
  const owner = sessionOwnerOf(session.id);
  const fieldId = useId();
  const inputRef = useRef<HTMLInputElement>(null);
  const cancelRef = useRef<HTMLButtonElement>(null);
  // Taken from the title once, when the dialog mounts. For a deletion it stays at that value.
  const [name, setName] = useState(session.title);
  const { busy, failure, setFailure, run } = useSubmission();
  const tellEnd = useEndNotice();
  const title = isRename ? texts.renameSession : texts.removeSession;
  const failedText = isRename ? texts.renameSessionFailed : texts.removeSessionFailed;
  const error = failure && writeFailureText(failure.cause, errorMessageText(failure.cause), failedText);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    void run(async (signal) => {
      // Thrown inside the run, so that a blank name shows up as a failure in the field and the
      // host isn't called.
      if (isRename && !name.trim()) throw new Error(texts.requiredSessionName);
      // `onClose` comes after the await, so a rejection skips it and the dialog stays. The
      // callback lets the notice code ask whether this submission is still current.
      await tellEnd(send(), () => !signal.aborted, endNoticeOf(title));
      onClose();
    });
  };
  // Brings the two ways a host reports failure into one, a throw. Only false counts as a refusal:
  // a handler that returns undefined has succeeded. The name ' New ' is sent as 'New'.
  const send = async () => {
    const result = await (isRename
      ? sessions.onRename?.(session.id, name.trim())
      : sessions.onRemove?.(session.id));
    if (result === false) throw new Error(failedText);
  };
  // An edit removes the error of the last attempt, which no longer fits the text.
  const changeName = (text: string) => {
    setName(text);
    setFailure(undefined);
  };

  // A deletion starts with the focus on the cancel button, so that pressing Enter at once doesn't
  // delete. A click on the mask closes the dialog only while the name is unedited, which keeps
  // typed text from being lost. `noValidate` turns off the browser's own check of `required`, so
  // the message from `submit` is the one shown.
  return (
    <Dialog
      open
      showTitle
      title={title}
      className="kx-halvet-bot__session-modal"
      triggerRef={triggerRef}
      initialFocusRef={isRename ? inputRef : cancelRef}
      maskClosable={name === session.title}
      onClose={onClose}
    >
      <form noValidate className="kx-halvet-bot__session-dialog" onSubmit={submit}>
        {isRename ? (
          <FormField id={fieldId} label={texts.sessionName} error={error}>
            {(control) => (
              <TextInput
                {...control}
                ref={inputRef}
                name="session-name"
                required
                maxLength={MAX_NAME_LENGTH}
                readOnly={busy}
                value={name}
                onChange={(event) => changeName(event.target.value)}
              />
            )}
          </FormField>
        ) : (
          <div>
            <p className="kx-halvet-bot__session-dialog-name">{session.title}</p>
            {owner && <p>{ownerNotice(owner, texts)}</p>}
            <p>{texts.sessionRemovalNotice}</p>
            {error && <p role="alert">{error}</p>}
          </div>
        )}
        <div className="kx-halvet-bot__session-dialog-actions">
          <Button ref={cancelRef} onClick={onClose}>
            {busy ? feedbackLabels().close : texts.cancelSessionAction}
          </Button>
          <Button
            type="submit"
            variant="primary"
            className={isRename ? undefined : 'kx-halvet-bot__session-confirm-delete'}
            loading={busy}
          >
            {isRename ? texts.saveSessionName : texts.confirmSessionRemoval}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

/**
 * Several agents are joined into one text, so ['A', 'B'] reads 'A / B'.
 */
function ownerNotice({ agentNames, isMemoryFile }: SessionOwner, texts: BotTexts): string {
  const agent = agentNames.join(' / ');
  return isMemoryFile ? texts.memoryFileSessionNotice(agent) : texts.agentSessionNotice(agent);
}
