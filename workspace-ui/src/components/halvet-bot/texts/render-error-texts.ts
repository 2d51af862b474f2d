/*
 * Supplies the messages shown when parts of the bot view fail to render, each with a Chinese
 * default. The hook calls `useTranslationRevision` first and then reads the shared copy, so texts
 * are looked up on each render.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

const botRenderErrorTexts = memoCopy(() => ({
  bot: translate('halvet_bot_render_errors_bot', '对话区域显示失败'),
  list: translate('halvet_bot_render_errors_list', '消息列表显示失败'),
  message: translate('halvet_bot_render_errors_message', '消息显示失败'),
  composer: translate('halvet_bot_render_errors_composer', '输入区域显示失败'),
  header: translate('halvet_bot_render_errors_header', '会话工具栏显示失败'),
  footer: translate('halvet_bot_render_errors_footer', '对话附加内容显示失败'),
}));

export function useBotRenderErrorTexts() {
  useTranslationRevision();
  return botRenderErrorTexts();
}
