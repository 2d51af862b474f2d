/*
 * Shows output as preformatted text in a scrollable region that the keyboard can reach, with a
 * button that copies it. The display is passed through `prettyJson`, while the button copies the
 * text as it was handed in. Whether links are found by the JSON rules or the literal ones also
 * depends on that text.
 */
import './code-output-block.css';
import { Button } from '@ui-base/controls/primitives/button';
import { copyText } from '@ui-base/copying/copy-text';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { PathCopyPopover } from '@workspace-ui/components/path-copy/path-copy-popover';
import { CheckIcon, CopyIcon } from '@workspace-ui/icons/interface-icons';
import { feedbackLabels } from '@workspace-ui/notices/requests/feedback-labels';
import { useCommandLabels, useCommandView } from '../command-view-context';
import { OutputText } from './output-text';
import { isJsonText, prettyJson } from './pretty-json';

export function CodeOutputBlock({ text }: { text: string }) {
  const labels = useCommandLabels();
  return (
    <div className="kx-command-console__code-block">
      <CopyOutputButton text={text} />
      {/* biome-ignore lint/a11y/useSemanticElements: the text is preformatted */}
      <pre
        className="kx-command-console__code-content"
        role="region"
        aria-label={labels.codeOutput}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll long output
        tabIndex={0}
      >
        <OutputText text={prettyJson(text)} mode={isJsonText(text) ? 'json' : 'literal'} />
      </pre>
    </div>
  );
}

function CopyOutputButton({ text }: { text: string }) {
  const labels = useCommandLabels();
  const { onCopy } = useCommandView();
  const { copy, status } = useCopyFeedback(text);
  // Has to cover each status of `useCopyFeedback`; `idle` gives no feedback.
  const feedback = { idle: undefined, copied: labels.copied, failed: feedbackLabels().copyFailed }[status];
  // `onCopy` runs only once `copyText` has succeeded. Calling it inside a promise chain turns even
  // a synchronous throw into a rejection that is swallowed, and a missing callback is skipped.
  // Nothing waits for it, so a slow host doesn't delay the feedback.
  const write = async () => {
    await copyText(text);
    // The text is on the clipboard, whatever goes wrong in the host's callback.
    Promise.resolve(text)
      .then(onCopy)
      .catch(() => {});
    return true;
  };
  const Icon = status === 'copied' ? CheckIcon : CopyIcon;
  return (
    <PathCopyPopover label={labels.copy} feedback={feedback}>
      <Button
        variant="text"
        size="small"
        className="kx-command-console__copy kx-command-console__copy--inline"
        aria-label={labels.copy}
        onClick={() => copy(write)}
      >
        <Icon width={14} height={14} />
      </Button>
    </PathCopyPopover>
  );
}
