/*
 * Works out the one error text of a card and shows it as a notification. The text is also
 * available by itself, so that a field can show the same words.
 */
import type { SubmitFailure } from '@ui-base/state/use-submission';
import { directoryCheckMessage } from '@workspace-ui/components/context-picker/compile/directory-permission';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { ErrorNotification } from '@workspace-ui/notices/requests/error-notification';
import type { ReactNode } from 'react';

interface CardError {
  /** The caller's error, which takes precedence. */
  error: ReactNode;
  failure: SubmitFailure | undefined;
  labels: InteractionTexts;
}

/**
 * The failure's cause is turned into text only if the caller gives no error, with `submitFailed`
 * named as the fallback key.
 */
export const cardErrorText = ({ error, failure, labels }: CardError): ReactNode =>
  error || (failure && directoryCheckMessage(failure.cause, labels, 'submitFailed'));

export function CardErrorNotice({ error, failure, labels }: CardError) {
  const text = cardErrorText({ error, failure, labels });
  if (!text) return null;
  // The title already says that submission failed, so the body is left out when it would repeat
  // it.
  return (
    <ErrorNotification title={labels.submitFailed} identity={error || failure} error={failure?.cause}>
      {text === labels.submitFailed ? undefined : text}
    </ErrorNotification>
  );
}
