/*
 * Copies a given text on click and reports the outcome through the icon and the visible label. The
 * feedback hook holds the status; the component only maps it to a label.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { copyText } from '@ui-base/copying/copy-text';
import { type CopyFeedbackStatus, useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';

interface CopyTextButtonProps {
  /** The button is disabled without it. */
  value?: string;
  labels: Record<CopyFeedbackStatus, string>;
}

/** A labelled copy button, whose label tells the outcome for a moment. */
export function CopyTextButton({ value, labels }: CopyTextButtonProps) {
  const { copy, status } = useCopyFeedback(value);
  const Icon = status === 'copied' ? CheckIcon : CopyIcon;
  // Yields true only once `copyText` has resolved; a rejection passes on to `copy`.
  const copyValue = async () => {
    // The fallback satisfies the type: the button is disabled while the value is undefined. An
    // empty string leaves it enabled.
    await copyText(value ?? '');
    return true;
  };
  return (
    <Button
      size="small"
      aria-label={labels.idle}
      disabled={value === undefined}
      onClick={() => void copy(copyValue)}
    >
      <Icon width={14} height={14} />
      <span role="status">{labels[status]}</span>
    </Button>
  );
}
