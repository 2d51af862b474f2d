/*
 * Supplies the wording of the action bar, passing a Chinese text beside each translation key, and
 * derives the label type from it.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const actionBarLabels = memoCopy(() => ({
  close: translate('file_browser_action_bar_close', '关闭'),
  connectAgent: translate('file_browser_action_bar_connect_agent', '连接 Agent'),
  importResources: translate('file_browser_action_bar_import_resources', '导入资源'),
}));

export type ActionBarLabels = ReturnType<typeof actionBarLabels>;
