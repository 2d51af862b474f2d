/*
 * Provides the two halves of the details section: the button that folds it and the panel with the
 * text. Neither holds the open state, which comes from the parent. In the panel, the copy hook
 * runs the copying, and its status picks the feedback message, the icon and the style for a
 * failure.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { copyText } from '@ui-base/copying/copy-text';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { classNames } from '@ui-base/text/class-names';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { CheckIcon, ChevronRightIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import type { ErrorContentLabels } from './error-content-labels';

interface DetailsToggleProps {
  labels: ErrorContentLabels;
  isOpen: boolean;
  onToggle(): void;
}

/**
 * The label names what a click will do, while `aria-expanded` gives the present state: an open
 * section has the label for hiding and the value true.
 */
export function DetailsToggle({ labels, isOpen, onToggle }: DetailsToggleProps) {
  return (
    <Button
      size="small"
      variant="text"
      className="kx-error-content__details-toggle"
      aria-expanded={isOpen}
      onClick={onToggle}
    >
      <ChevronRightIcon
        width={12}
        height={12}
        className={classNames(
          'kx-error-content__details-chevron',
          isOpen && 'kx-error-content__details-chevron--open',
        )}
      />
      {isOpen ? labels.hideDetails : labels.details}
    </Button>
  );
}

/** Shows the technical details of a failure, ready to copy. */
export function DetailsPanel({ labels, details }: { labels: ErrorContentLabels; details: string }) {
  const { copy, status } = useCopyFeedback(details);
  // Each status needs an entry here. The one for `idle` is undefined, so there is no feedback
  // before the first copy.
  const feedback = { idle: undefined, copied: labels.copied, failed: labels.copyFailed }[status];
  const Icon = status === 'copied' ? CheckIcon : CopyIcon;
  const copyDetails = () =>
    copy(async () => {
      // True is returned only after the text has been copied. A refusal rejects, skips the return
      // and ends in the `failed` status.
      await copyText(details);
      return true;
    });
  return (
    <div className="kx-error-content__details-panel">
      <div className="kx-error-content__details-bar">
        <span className="kx-error-content__details-title">{labels.detailsTitle}</span>
        <PathCopyPopover label={labels.copyDetails} feedback={feedback}>
          <Button
            size="small"
            variant="text"
            aria-label={labels.copyDetails}
            className={classNames(
              'kx-error-content__details-copy',
              status === 'failed' && 'kx-error-content__details-copy--failed',
            )}
            onClick={copyDetails}
          >
            <Icon width={14} height={14} />
          </Button>
        </PathCopyPopover>
      </div>
      <pre className="kx-error-content__details-code">{details}</pre>
    </div>
  );
}
