import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { type WriteOutcome, WriteOutcomesContext } from '@workspace-ui/context/write-outcomes-context';
import type { ReactNode } from 'react';
import { useMessageNotices } from './use-message-notices';

/** Shows notices for writes inside it that end after the user has left their view. */
export function WriteOutcomes({ children }: { children: ReactNode }) {
  const [show, holder] = useMessageNotices();
  const report = useStableCallback(({ ok, text }: WriteOutcome) => {
    // A failure stays until it is closed: the user believes that the work is done.
    show(ok ? 'success' : 'error', { id: text, content: text, closable: !ok, duration: ok ? undefined : 0 });
  });
  return (
    <WriteOutcomesContext value={report}>
      {holder}
      {children}
    </WriteOutcomesContext>
  );
}
