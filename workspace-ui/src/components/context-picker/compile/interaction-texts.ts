import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/** The labels of the bot's question cards. The codes of `DirectoryCheckError` are names of this table. */
export const interactionTexts = memoCopy(() => ({
  directoryNameInvalid: translate(
    'halvet_bot_interaction_directory_name_invalid',
    '请输入单个目录名称，不能包含路径分隔符、URL 保留字符或首尾空格',
  ),
  directoryNotWritable: translate(
    'halvet_bot_interaction_directory_not_writable',
    '此目录不可写，请选择其他目录',
  ),
  directoryUnavailable: translate('halvet_bot_interaction_directory_unavailable', '请选择一个已有目录'),
  directoryCheckFailed: translate(
    'halvet_bot_interaction_directory_check_failed',
    '无法确认目录及写入权限，请重试或选择其他目录',
  ),
  directorySearch: translate('halvet_bot_interaction_directory_search', '目录名称'),
  directorySelected: translate('halvet_bot_interaction_directory_selected', '已选目标：'),
  directoryCreate: translate('halvet_bot_interaction_directory_create', '新建子目录'),
}));

export type InteractionTexts = ReturnType<typeof interactionTexts>;
