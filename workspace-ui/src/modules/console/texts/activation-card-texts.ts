import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const activationCardTexts = memoCopy(() => ({
  title: translate('console_activation_card_title', '将零散资料构建为结构化 Wiki'),
  description: translate(
    'console_activation_card_description',
    '可将目录编译成更易读的 Wiki、周报日报等形式，使得数据都更可用',
  ),
  enable: translate('console_activation_card_enable', '开始使用 HalvetBot'),
  checking: translate('console_activation_card_checking', '正在检查 HalvetBot 状态…'),
  cancelled: translate('console_activation_card_cancelled', 'HalvetBot 状态检查已取消。'),
  activating: translate('console_activation_card_activating', '正在启用 HalvetBot…'),
  ready: translate('console_activation_card_ready', 'HalvetBot 已就绪。'),
  inactive: translate('console_activation_card_inactive', 'HalvetBot 尚未启用。'),
  retry: translate('console_activation_card_retry', '重试'),
}));
