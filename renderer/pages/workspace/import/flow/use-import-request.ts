import { useNotices } from '@renderer/components/actions/notices';
import { useSubmission } from '@ui-base/state/use-submission';
import { messageOf } from './message-of';

/** Runs a button's request, one at a time. An error becomes a toast, even if the dialog has closed meanwhile. */
export function useImportRequest(fallbackError: string) {
  const { toast } = useNotices();
  const { busy, run } = useSubmission();
  return {
    busy,
    run: (request: () => Promise<void>) =>
      run(() => request().catch((error) => toast('error', messageOf(error) || fallbackError))),
  };
}
