/*
 * Runs one copy from click to outcome: it reports the click, writes to the clipboard, reports
 * success or failure, and then tells the host. The caller attaches both returned refs and shows
 * `status`.
 */
import { copyText } from '@ui-base/copying/copy-text';
import { type CopyFeedbackStatus, useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { useRef, useState } from 'react';

type AgentConnectCopyStatus = CopyFeedbackStatus | 'pending';

/** The state and analytics of one copy button. `onCopy` is called only while `rootRef` is attached. */
export function useAgentConnectCopy(
  text: string,
  onCopy: ((text: string) => void) | undefined,
  block: 'instructions' | 'code_block',
) {
  const emit = useEmitEvent();
  const buttonRef = useExposureEvent(`agent_connect_${block}_copy_show`);
  const rootRef = useRef<HTMLDivElement>(null);
  const feedback = useCopyFeedback();
  const [isPending, setPending] = useState(false);

  const write = async (): Promise<boolean> => {
    emit(`agent_connect_${block}_copy_click`);
    setPending(true);
    // A rejection becomes `false`, so the pending state is cleared and an outcome is reported on
    // both paths.
    const isCopied = await copyText(text).then(
      () => true,
      () => false,
    );
    setPending(false);
    emit(`agent_connect_${block}_copy_${isCopied ? 'success' : 'fail'}`);
    // The ref is null once the component has been unmounted, for example because another item was
    // chosen during the write.
    if (isCopied && rootRef.current) onCopy?.(text);
    return isCopied;
  };

  // 'pending' takes precedence, so a retry does not show the outcome of the attempt before it.
  const status: AgentConnectCopyStatus = isPending ? 'pending' : feedback.status;
  return { status, isBlank: text.trim() === '', rootRef, buttonRef, copy: () => void feedback.copy(write) };
}
