/*
 * Copies an error notice as the user sees it, plus the ids taken from the error. The title and
 * body are read from the DOM on a click, so the button has to be rendered inside a
 * `.kx-notification` element. The outcome then replaces the button's label for a while.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { copyText } from '@ui-base/copying/copy-text';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import { type MouseEvent, useMemo, useState } from 'react';
import { errorDetailsText } from './error-details-text';
import { feedbackLabels } from './feedback-labels';

export interface CopyErrorDetailsButtonProps {
  error: unknown;
  /** Changing the identity resets the "copied" state. */
  identity: unknown;
}

/** Copies the enclosing notice's text, with the request's ids. */
export function CopyErrorDetailsButton({ error, identity }: CopyErrorDetailsButtonProps) {
  const source = useMemo(() => ({ error, identity }), [error, identity]);
  const { copy, status } = useCopyFeedback(source);
  // Counts clicks for the parity check below: the first outcome is plain text, the second gets a
  // trailing space, the third is plain again.
  const [presses, setPresses] = useState(0);
  const labels = feedbackLabels();
  const Icon = status === 'copied' ? CheckIcon : CopyIcon;
  const message = { idle: labels.copyError, copied: labels.copied, failed: labels.copyFailed }[status];

  const copyDetails = ({ currentTarget }: MouseEvent) => {
    setPresses(presses + 1);
    // Looked up before the copying starts, because React resets `currentTarget` once the handler
    // has returned.
    const notice = currentTarget.closest('.kx-notification');
    const textOf = (name: string) => notice?.querySelector(`.${name}`)?.textContent ?? '';
    // `textOf` returns an empty string for a missing element, so `||` is needed to fall back to
    // the whole content.
    const body = textOf('kx-error-notification__body') || textOf('kx-notification__content');
    copy(async () => {
      await copyText(errorDetailsText(textOf('kx-notification__title'), body, error));
      return true;
    });
  };

  return (
    <span className="kx-error-notification__copy">
      <Button size="small" variant="text" className="kx-inline-button" onClick={copyDetails}>
        <Icon width={14} height={14} />
        <span role="status">
          {message}
          {/* Vary the text, so that screen readers announce a repeated outcome. */}
          {status !== 'idle' && presses % 2 === 0 && '\u00a0'}
        </span>
      </Button>
    </span>
  );
}
