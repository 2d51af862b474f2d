import { thrownMessage } from '@shared/thrown-values';
import { isUnconfirmed } from '@workspace-ui/client/kx-client-error';
import { translate } from '@workspace-ui/i18n/translate';

/** Heads the reason of a failed write: `failed`, unless the server may have carried it out all the same. */
export const writeFailureTitle = (error: unknown, failed: string): string =>
  isUnconfirmed(error)
    ? translate('feedback_unconfirmed', '服务器未确认，可能已经完成。请先查看，再决定是否重试')
    : failed;

/** The text of a notice that the user reads away from the place where `action` was started. */
export function writeFailureNotice(
  error: unknown,
  { action, failed }: { action: string; failed: string },
  reason = thrownMessage(error),
): string {
  if (!isUnconfirmed(error)) return reason ? `${failed}: ${reason}` : failed;
  const title = writeFailureTitle(error, failed);
  return translate('feedback_action_unconfirmed', '“{action}”：{title}\n{reason}', { action, title, reason });
}

/** The text that a dialog shows for its own failed write. `failed` is for a refusal without a reason. */
export function writeFailureText(error: unknown, reason?: string, failed = ''): string {
  const title = writeFailureTitle(error, '');
  return [title, reason].filter(Boolean).join(': ') || failed;
}
