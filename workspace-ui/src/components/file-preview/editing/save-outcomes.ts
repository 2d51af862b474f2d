/*
 * Turns the end of a save into a success flag and a finished, translated text, so that whatever
 * shows the outcome needs neither the error nor the file's state.
 */
import { isUnconfirmed } from '@workspace-ui/client/kx-client-error';
import type { WriteOutcome } from '@workspace-ui/context/write-outcomes-context';
import { translate } from '@workspace-ui/i18n/translate';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';
import { writeFailureNotice } from '@workspace-ui/notices/write-failure';

/** The notice for a save whose end the editor doesn't show. */
export const savedOutcome = (name: string): WriteOutcome => ({
  ok: true,
  text: translate('file_preview_late_save', '“{name}”已保存', { name }),
});

export function failedOutcome(name: string, error: unknown): WriteOutcome {
  const reason = errorMessageText(error);
  // An unconfirmed save may still have reached the server, so its wording comes from
  // `writeFailureNotice` instead of the text that states a failure.
  const text = isUnconfirmed(error)
    ? writeFailureNotice(error, { action: name, failed: '' }, reason)
    : translate('file_preview_late_save_failed', '“{name}”保存失败：{reason}', { name, reason });
  return { ok: false, text };
}
