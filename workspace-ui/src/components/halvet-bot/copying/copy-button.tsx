/*
 * Copies a text on a click and shows the outcome in its popover and icon. The click goes through
 * `useCopyFeedback` to `copyThrough`, which uses the host's handler or else the clipboard, and the
 * resulting status picks the message.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { classNames } from '@ui-base/text/class-names';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import type { ReactNode } from 'react';
import { halvetBotTexts } from '../texts/halvet-bot-texts';
import { type CopyHandler, copyThrough } from './copy-to-clipboard';

/**
 * An inline function for `text` is a new value on each render, so it needs a `feedbackIdentity` of
 * its own to keep the feedback from ending early.
 */
interface CopyButtonProps {
  /** A function is called on the click. */
  text: string | (() => string);
  labels: { copy?: string; copied: string };
  failureLabel?: string;
  /** A change ends the feedback. Defaults to `text`. */
  feedbackIdentity?: unknown;
  className?: string;
  renderIcon?(isCopied: boolean): ReactNode;
  onCopy?: CopyHandler;
}

/**
 * The default labels are looked up during rendering, not when the module loads.
 */
export function CopyButton({
  text,
  labels: { copy: label = halvetBotTexts().copy, copied },
  failureLabel = feedbackLabels().copyFailed,
  feedbackIdentity = text,
  className,
  renderIcon = copyStatusIcon,
  onCopy,
}: CopyButtonProps) {
  const { copy, status } = useCopyFeedback(feedbackIdentity);
  // The text is produced inside the callback, so a function gives its content as of the click.
  const copyText = () => copyThrough(onCopy, typeof text === 'function' ? text() : text);
  return (
    <PathCopyPopover label={label} feedback={{ idle: undefined, copied, failed: failureLabel }[status]}>
      <Button
        size="small"
        variant="text"
        className={classNames('kx-halvet-bot__icon-button', className)}
        aria-label={label}
        onClick={() => void copy(copyText)}
      >
        {renderIcon(status === 'copied')}
      </Button>
    </PathCopyPopover>
  );
}

export function copyStatusIcon(isCopied: boolean): ReactNode {
  const Icon = isCopied ? CheckIcon : CopyIcon;
  return <Icon width={14} height={14} />;
}
