import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const compileQuickInputTexts = memoCopy(() => ({
  createWiki: {
    label: 'Wiki',
    description: translate(
      'console_compile_quick_inputs_create_wiki_description',
      '支持指定数据源并编译为Wiki',
    ),
    prompt: translate('console_compile_quick_inputs_create_wiki_prompt', '我要整理一份Wiki。'),
  },
  dailyReport: {
    label: translate('console_compile_quick_inputs_daily_report_label', '日报 / 周报'),
    description: translate(
      'console_compile_quick_inputs_daily_report_description',
      '支持指定数据源并编译为日报或周报',
    ),
    prompt: translate(
      'console_compile_quick_inputs_daily_report_prompt',
      '我要整理一份周报/日报，并设置定时更新',
    ),
  },
}));
