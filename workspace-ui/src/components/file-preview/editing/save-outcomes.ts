import { isInvalidResponse, isKxClientError } from '@workspace-ui/client/kx-client-error';
import type { WriteOutcome } from '@workspace-ui/context/write-outcomes-context';
import { translate } from '@workspace-ui/i18n/translate';
import { errorMessageText } from '@workspace-ui/notices/requests/error-ids';

/** The notice for a save whose end the editor doesn't show. */
export const savedOutcome = (name: string): WriteOutcome => ({
  ok: true,
  text: translate('file_preview_late_save', '“{name}”已保存', { name }),
});

export function failedOutcome(name: string, reason: unknown): WriteOutcome {
  const values = { name, reason: errorMessageText(reason) };
  const text = isUnconfirmed(reason)
    ? translate(
        'file_preview_late_save_unconfirmed',
        '“{name}”：服务器未确认，可能已经完成。请先查看，再决定是否重试。{reason}',
        values,
      )
    : translate('file_preview_late_save_failed', '“{name}”保存失败：{reason}', values);
  return { ok: false, text };
}

/** Whether the server may have saved the text, although it hasn't said so. */
const isUnconfirmed = (reason: unknown) =>
  isInvalidResponse(reason) || (isKxClientError(reason) && /^(NETWORK_ERROR|HTTP_5\d\d)$/.test(reason.code));
