import { Button } from '@ui-base/controls/primitives/button';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { classNames } from '@ui-base/text/class-names';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import { type CopyHandler, copyThrough } from './copy-to-clipboard';

interface CopyButtonProps {
  text: string;
  labels: { copy: string; copied: string };
  className?: string;
  onCopy?: CopyHandler;
}

export function CopyButton({ text, labels, className, onCopy }: CopyButtonProps) {
  const { copy, status } = useCopyFeedback(text);
  const Icon = status === 'copied' ? CheckIcon : CopyIcon;
  const feedback = { idle: undefined, copied: labels.copied, failed: feedbackLabels().copyFailed }[status];
  return (
    <PathCopyPopover label={labels.copy} feedback={feedback}>
      <Button
        size="small"
        variant="text"
        className={classNames('kx-halvet-bot__icon-button', className)}
        aria-label={labels.copy}
        onClick={() => void copy(() => copyThrough(onCopy, text))}
      >
        <Icon width={14} height={14} />
      </Button>
    </PathCopyPopover>
  );
}
