/*
 * Connects the activation state to the card and its button. A click may first ask the host, then
 * moves the focus, and finally starts or retries. The error notification sits below the card and
 * appears only when the activation says that it shows errors itself.
 */
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ErrorNotification } from '@workspace-ui/notices/requests/error-notification';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import type { MouseEvent } from 'react';
import type { ConversationViewProps } from '../../options/conversation-view-props';
import { isActivationError } from './chat-activation';
import { ConsoleActivationCard } from './console-activation-card';
import type { Activation } from './use-activation-store';

interface ActivationPromptProps extends Pick<ConversationViewProps, 'host' | 'labels' | 'panelRef'> {
  activation: Activation;
}

/** Takes the bot panel's place until the bot is ready. */
export function ActivationPrompt({
  activation,
  host: { chatOptions, slots },
  labels,
  panelRef,
}: ActivationPromptProps) {
  const { status, error } = activation.state;
  // A retry after a failed start counts too, since it may start the bot again. A retry after a
  // failed check doesn't.
  const wouldStart = status === 'not-started' || status === 'start-error';
  const act = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    // Only an explicit `false` stops the click. A host callback that returns nothing lets it go
    // on.
    if (wouldStart && chatOptions?.onBeforeActivationStart?.() === false) return;
    // The button is about to go away.
    if (currentTarget === document.activeElement) panelRef.current?.focus({ preventScroll: true });
    // The store ignores `start` in an error state and `retry` in any other, so the call has to
    // match the status.
    if (isActivationError(status)) activation.retry();
    else activation.start();
  };
  return (
    <>
      <ConsoleActivationCard
        status={status}
        title={labels.activationTitle}
        description={labels.activationDescription}
        media={chatOptions?.activation?.media}
        intro={slots?.activationIntro}
        actions={slots?.activationActions}
        actionDisabled={wouldStart && chatOptions?.isActivationStartDisabled}
        onAction={act}
      />
      {activation.showsError && (
        <ErrorNotification title={labels.conversation} error={error} identity={activation.state}>
          {textOrNothing(recordOrEmpty(error).message) || feedbackLabels().unavailable}
        </ErrorNotification>
      )}
    </>
  );
}
