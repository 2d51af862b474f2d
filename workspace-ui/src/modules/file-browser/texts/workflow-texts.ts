/*
 * Holds the wording for compile settings, update schedules and package import, together with all
 * history texts, so one object serves the whole workflow. Most entries are fixed strings. The
 * functions among them insert a caller's word into a sentence, and that word must already be in
 * the user's language because it is inserted without being translated here.
 */
import { uiLanguage } from '@ui-base/language/ui-language';
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import { fileBrowserHistoryTexts } from './history-texts';

/**
 * The history texts are spread first, so an entry below with the same name would silently replace
 * one of them. They are fetched inside the builder, not when the module loads, so both sets are
 * read in the same run. Beijing time is written out in both configurationHint and timezone, and
 * the .kxpack extension in several import texts, so a change to either must reach each of them.
 * close uses a translation key from outside this group, so changing that key's translation can
 * affect other places.
 */
export const fileBrowserWorkflowTexts = memoCopy(() => ({
  ...fileBrowserHistoryTexts(),
  target: translate('file_browser_preview_workflow_target', '目标目录'),
  configurationHint: translate(
    'file_browser_preview_workflow_configuration_hint',
    '配置修改从后续任务开始生效，不影响正在运行的任务。更新时间按北京时间（UTC+8）执行。',
  ),
  selectSources: translate('file_browser_preview_workflow_select_sources', '选择源目录'),
  selectSkill: translate('file_browser_preview_workflow_select_skill', '选择编译 Skill'),
  editSchedule: translate('file_browser_preview_workflow_edit_schedule', '修改更新策略'),
  importChoose: translate('file_browser_preview_workflow_import_choose', '选择文件'),
  importDrop: translate('file_browser_preview_workflow_import_drop', '点击选择或拖入文件'),
  importFormat: translate('file_browser_preview_workflow_import_format', '支持 .kxpack 格式'),
  importInvalidFormat: translate(
    'file_browser_preview_workflow_import_invalid_format',
    '请选择有效的 .kxpack 文件。',
  ),
  importWriteRequired: translate(
    'file_browser_preview_workflow_import_write_required',
    '导入 .kxpack 需要目标目录的写入权限。',
  ),
  configure: translate('file_browser_preview_workflow_configure', '编译配置'),
  configuration: translate('file_browser_preview_workflow_configuration', '编译配置'),
  configurationEmpty: translate(
    'file_browser_preview_workflow_configuration_empty',
    '当前用户下没有关联此目录的编译配置。',
  ),
  importFile: translate('file_browser_preview_workflow_import_file', '包文件'),
  importHint: translate('file_browser_preview_workflow_import_hint', '选择 .kxpack 包，导入到当前目录。'),
  importSubmit: translate('file_browser_preview_workflow_import_submit', '导入'),
  imported: translate('file_browser_preview_workflow_imported', '导入成功。'),
  saved: translate('file_browser_preview_workflow_saved', '配置已保存。'),
  configurationChanged: translate(
    'file_browser_preview_workflow_configuration_changed',
    '配置或当前作用域已变化，请重新打开后再试',
  ),
  cancel: translate('file_browser_preview_workflow_cancel', '取消'),
  close: translate('feedback_close_modal', '关闭'),
  save: translate('file_browser_preview_workflow_save', '保存'),
  copyFailed: translate('file_browser_preview_workflow_copy_failed', '复制失败，请检查剪贴板权限后重试'),
  sourcesRequired: translate('file_browser_preview_workflow_sources_required', '请至少填写一个来源目录'),
  skillRequired: translate('file_browser_preview_workflow_skill_required', '请填写技能 URI'),
  // Puts the action before the word for failure: '导入' gives '导入失败'.
  failureTitle: (action: string) =>
    translate('file_browser_preview_workflow_failure_title', '{action}失败', { action }),
  failed: translate('file_browser_preview_workflow_failed', '操作失败。'),
  sources: translate('file_browser_preview_workflow_sources', '源目录'),
  skill: translate('file_browser_preview_workflow_skill', '编译 Skill'),
  instruction: translate('file_browser_preview_workflow_instruction', '指令'),
  automatic: translate('file_browser_preview_workflow_automatic', '自动更新'),
  schedule: translate('file_browser_preview_workflow_schedule', '更新时间'),
  frequency: translate('file_browser_preview_workflow_frequency', '更新频次'),
  selectWeekday: translate('file_browser_preview_workflow_select_weekday', '星期'),
  weekdayRequired: translate('file_browser_preview_workflow_weekday_required', '请选择每周更新的日期'),
  hour: translate('file_browser_preview_workflow_hour', '小时'),
  minute: translate('file_browser_preview_workflow_minute', '分钟'),
  timezone: translate('file_browser_preview_workflow_timezone', '按北京时间（UTC+8）执行，精确到分钟。'),
  unknownSchedule: translate('file_browser_preview_workflow_unknown_schedule', '已开启（时间规则未知）'),
  noSchedule: translate('file_browser_preview_workflow_no_schedule', '不更新'),
  daily: translate('file_browser_preview_workflow_daily', '每日'),
  weekly: translate('file_browser_preview_workflow_weekly', '每周'),
  // Shortens the Chinese weekday so that the sentence reads naturally: '星期一' becomes '周一' and the
  // result is '每周一', not '每星期一'. The pattern matches only at the start, so a name already written
  // as '周一' passes unchanged. Other languages get the weekday as it was given. The language is
  // checked on each call of this function, not when the object is built.
  weeklySchedule: (weekday: string) =>
    translate('file_browser_preview_workflow_weekly_schedule', '每{weekday}', {
      weekday: uiLanguage() === 'zh' ? weekday.replace(/^星期/, '周') : weekday,
    }),
  time: translate('file_browser_preview_workflow_time', '更新时间'),
  weekday: translate('file_browser_preview_workflow_weekday', '更新日期'),
}));

/**
 * Includes the history entries as well, because the spread is part of the builder's result.
 */
export type WorkflowTexts = ReturnType<typeof fileBrowserWorkflowTexts>;
