import type { Translate } from '../model/translate';

export type ActionTexts = ReturnType<typeof actionTexts>;

export const targetUnknownText = (t: Translate) =>
  t('compile_target_checking', {}, '正在确认目标目录是否有任务在运行，请稍候');

/** How an action on a compile task ends, or why it is refused. */
export const actionTexts = (t: Translate) => ({
  changed: t('compile_action_changed', {}, '配置或执行状态已变化，请刷新后重新确认'),
  readOnly: t('compile_action_read_only', {}, '当前无法修改编译任务'),
  submitting: t('compile_action_submitting', {}, '正在提交操作，请稍候'),
  targetBusy: t('compile_target_busy', {}, '当前已有活动任务，请等待任务结束'),
  targetUnknown: targetUnknownText(t),
  configMissing: t('compile_action_config_missing', {}, '请先补全来源目录和 Skill 配置'),
  submitFailed: t('compile_action_submit_failed_retry', {}, '执行提交失败，请重试'),
  started: t('compile_action_started', {}, '已开始更新'),
  terminated: t('compile_action_terminated', {}, '已提交终止'),
  requestFailed: t('compile_action_failed_retry', {}, '操作失败，请重试'),
});
