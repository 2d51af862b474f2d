/*
 * Shows an icon button that leaves the copying to its `onClick` and reports the result in a
 * popover. A click runs the handler through `copy`, the resulting status picks the icon and the
 * message, and the popover displays that message in place of its label.
 */
import './path-copy-button.css';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import type { Ref } from 'react';
import { PathCopyPopover } from './path-copy-popover';

export interface PathCopyButtonProps {
  label: string;
  successLabel: string;
  failureLabel: string;
  disabled?: boolean;
  buttonRef?: Ref<HTMLButtonElement>;
  /** Copies, and returns whether that worked. */
  onClick(): boolean | Promise<boolean>;
}

export function PathCopyButton({
  label,
  successLabel,
  failureLabel,
  disabled = false,
  buttonRef,
  onClick,
}: PathCopyButtonProps) {
  const { copy, status } = useCopyFeedback();
  // Idle maps to undefined rather than to a text, since the popover takes any non-empty feedback
  // as a result to display and falls back to the label without it.
  const feedback = { idle: undefined, copied: successLabel, failed: failureLabel }[status];
  const Icon = status === 'copied' ? CheckIcon : CopyIcon;
  return (
    <PathCopyPopover label={label} feedback={feedback} disabled={disabled}>
      <button
        ref={buttonRef}
        type="button"
        className="kx-path-copy-button"
        aria-label={label}
        disabled={disabled}
        data-copied={status === 'copied' || undefined}
        onClick={() => copy(onClick)}
      >
        <Icon width={14} height={14} aria-hidden="true" />
      </button>
    </PathCopyPopover>
  );
}
