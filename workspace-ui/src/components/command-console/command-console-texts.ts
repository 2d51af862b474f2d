/*
 * Collects the console's texts, each a translation key with its Chinese default. The texts are
 * built in functions passed to memoCopy, which leaves it to memoCopy when translate runs. Callers
 * therefore call commandConsoleTexts() to get the labels and should not keep the result at module
 * level, where it would be fixed at load time.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/**
 * Entries are finished strings, except those that need a value, which are functions. The type of
 * the labels is derived from this object, so a new key here also becomes one that the labels prop
 * can override.
 */
export const commandConsoleTexts = memoCopy(() => ({
  quoteArguments: translate(
    'command_console_quote_arguments',
    '路径或文案含空格时，用引号包住整个值，例如 "release notes"。',
  ),
  placeholder: translate('command_console_placeholder', '>_ 输入 CLI 命令，如 kx find Quorindale'),
  unavailableMessage: translate('command_console_unavailable_message', '当前无法执行命令。'),
  send: translate('command_console_send', '发送'),
  allCommands: translate('command_console_all_commands', '全部指令'),
  historyCommands: translate('command_console_history_commands', '历史指令'),
  suggestions: translate('command_console_suggestions', '命令建议'),
  noSuggestions: translate('command_console_no_suggestions', '没有匹配的命令'),
  cancelled: translate('command_console_cancelled', '已取消'),
  pending: translate('command_console_pending', '执行中'),
  stop: translate('command_console_stop', '停止'),
  success: translate('command_console_success', '执行成功'),
  error: translate('command_console_error', '执行失败'),
  copy: translate('command_console_copy', '复制'),
  copied: translate('command_console_copied', '复制成功'),
  emptyTitle: translate('command_console_empty_title', 'Quorindale CLI'),
  emptyDescription: translate('command_console_empty_description', 'CLI 直接操作上下文'),
  quickStart: translate('command_console_quick_start', '快速体验：'),
  noResult: translate('command_console_no_result', '暂无返回结果'),
  // Both numbers arrive as strings, so the caller decides how they are formatted.
  cutOutput: (shown: string, total: string) =>
    translate('command_console_cut_output', '仅显示前 {shown} 个字符，共 {total} 个', { shown, total }),
  codeOutput: translate('command_console_code_output', '命令输出'),
  justNow: translate('command_console_just_now', '刚刚'),
  // For 5 the default gives "5 分钟前". The number is also passed as count, which the default text
  // itself doesn't use.
  formatMinutesAgo: (minutes: number) =>
    translate('command_console_format_minutes_ago', '{minutes} 分钟前', { minutes, count: minutes }),
  formatHoursAgo: (hours: number) =>
    translate('command_console_format_hours_ago', '{hours} 小时前', { hours, count: hours }),
  availableCommands: translate('command_console_available_commands', '可用命令'),
  helpHint: translate('command_console_help_hint', '输入 / 可打开命令面板。'),
  parameters: translate('command_console_parameters', '参数详情'),
  examples: translate('command_console_examples', '快速体验'),
  noParameters: translate('command_console_no_parameters', '此命令不需要参数'),
  loadMore: translate('command_console_load_more', '加载更多'),
  resource: translate('command_console_resource', '资源'),
  parameter: translate('command_console_parameter', '参数'),
  required: translate('command_console_required', '必填'),
  description: translate('command_console_description', '说明'),
  defaultValue: translate('command_console_default_value', '默认值'),
  yes: translate('command_console_yes', '是'),
  no: translate('command_console_no', '否'),
}));

export type CommandConsoleLabels = ReturnType<typeof commandConsoleTexts>;

/**
 * Kept apart from the labels because the error boundary needs its message outside the view; the
 * labels prop therefore can't override these two texts.
 */
export const commandRenderErrorTexts = memoCopy(() => ({
  console: translate('command_console_render_errors_console', '命令控制台显示失败'),
  result: translate('command_console_render_errors_result', '命令结果显示失败'),
}));
