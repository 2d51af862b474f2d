/*
 * Holds the default texts of the confirmation card behind a memoised getter. Callers run
 * `botConfirmationTexts()` when they need the texts, and the type follows from its result.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const botConfirmationTexts = memoCopy(() => ({
  title: translate('halvet_bot_confirmation_title', '请确认创建配置'),
  edit: translate('halvet_bot_confirmation_edit', '自定义'),
  confirm: translate('halvet_bot_confirmation_confirm', '确认并提交'),
  submitFailed: translate('halvet_bot_confirmation_submit_failed', '提交失败，请重试'),
}));

export type BotConfirmationTexts = ReturnType<typeof botConfirmationTexts>;
