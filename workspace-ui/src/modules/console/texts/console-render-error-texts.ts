import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const consoleRenderErrorTexts = memoCopy(() => ({
  console: translate('console_render_errors_console', '控制台显示失败'),
  toolbar: translate('console_render_errors_toolbar', '工具栏显示失败'),
  command: translate('console_render_errors_command', '命令面板显示失败'),
}));
