/*
 * Holds the wording of the task notices. Each text is a message key with a Chinese text beside it,
 * and all are built in one `memoCopy` callback, so they are translated when that callback runs and
 * not when the module loads. Readers call `taskNoticeTexts()` and pick either a general text or,
 * under `kinds`, the titles for the kind of the task. Texts that contain numbers are functions,
 * which translate at the moment they are called.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import type { TaskKind } from '@workspace-ui/tasks/task-model';

/**
 * The five titles that each kind of task must supply. The `satisfies` clause at the end of `kinds`
 * makes the compiler reject a task kind without an entry, or an entry that lacks one of these
 * titles, so a new kind has to be worded here before the code compiles.
 */
export interface TaskKindTitles {
  running: string;
  completed: string;
  failed: string;
  /**
   * Not a task status of its own: a task with status `failed` that completed 3 of 5 entries and
   * failed 2 is titled this way.
   */
  partial: string;
  cancelled: string;
}

/**
 * Call this where a text is needed and do not keep the result in a module constant. Apart from the
 * functions, its members are plain strings once the callback has run, and a kept copy would not
 * follow a change of language.
 */
export const taskNoticeTexts = memoCopy(() => ({
  // The name in braces must equal the property name in the last argument, here `count`, in
  // translations of this message too.
  moreNotices: (count: number) =>
    translate('console_task_notice_more_notices', '{count} 个更多通知', { count }),
  closeNotification: translate('console_task_notice_close_notification', '关闭通知'),
  collapseAll: translate('console_task_notice_collapse_all', '收起'),
  runningTitle: translate('console_task_notice_running_title', '任务执行中'),
  running: translate('console_task_notice_running', '可继续操作'),
  // `progress(2, 5)` gives 处理中，已完成 2/5. The numbers are filled in by name, so a translation may
  // put the total first.
  progress: (completed: number, total: number) =>
    translate('console_task_notice_progress', '处理中，已完成 {completed}/{total}', { completed, total }),
  completed: translate('console_task_notice_completed', '任务完成'),
  completedHint: translate('console_task_notice_completed_hint', '可查看结果'),
  failed: translate('console_task_notice_failed', '任务失败'),
  cancelled: translate('console_task_notice_cancelled', '任务已取消'),
  cancelledTitle: translate('console_task_notice_cancelled_title', '任务已取消'),
  partialTitle: translate('console_task_notice_partial_title', '任务部分完成'),
  someFailed: translate('console_task_notice_some_failed', '部分条目失败'),
  partialFailed: translate('console_task_notice_partial_failed', '部分条目失败，可重试或查看结果'),
  queryFailed: translate('console_task_notice_query_failed', '暂时无法获取任务状态'),
  taskNotFound: translate('console_task_notice_task_not_found', '未找到任务'),
  requery: translate('console_task_notice_requery', '重新查询'),
  openResult: translate('console_task_notice_open_result', '查看结果'),
  retry: translate('console_task_notice_retry', '重试'),
  expand: translate('console_task_notice_expand', '展开'),
  collapse: translate('console_task_notice_collapse', '收起'),
  fileProgress: translate('console_task_notice_file_progress', '文件进度'),
  hideFileProgress: translate('console_task_notice_hide_file_progress', '收起文件进度'),
  fileIndexCompleted: translate('console_task_notice_file_index_completed', '文件索引更新完成'),
  fileIndexUri: translate('console_task_notice_file_index_uri', '文件 URI'),
  kinds: {
    resource: {
      running: translate('console_task_notice_kinds_resource_running', '数据导入中'),
      completed: translate('console_task_notice_kinds_resource_completed', '数据导入成功'),
      failed: translate('console_task_notice_kinds_resource_failed', '数据导入失败'),
      partial: translate('console_task_notice_kinds_resource_partial', '数据导入部分完成'),
      cancelled: translate('console_task_notice_kinds_resource_cancelled', '数据导入已取消'),
    },
    skill: {
      running: translate('console_task_notice_kinds_skill_running', '技能导入中'),
      completed: translate('console_task_notice_kinds_skill_completed', '技能导入成功'),
      failed: translate('console_task_notice_kinds_skill_failed', '技能导入失败'),
      partial: translate('console_task_notice_kinds_skill_partial', '技能导入部分完成'),
      cancelled: translate('console_task_notice_kinds_skill_cancelled', '技能导入已取消'),
    },
    memory: {
      running: translate('console_task_notice_kinds_memory_running', '记忆生成中'),
      completed: translate('console_task_notice_kinds_memory_completed', '记忆生成成功'),
      failed: translate('console_task_notice_kinds_memory_failed', '记忆生成失败'),
      partial: translate('console_task_notice_kinds_memory_partial', '记忆生成部分完成'),
      cancelled: translate('console_task_notice_kinds_memory_cancelled', '记忆生成已取消'),
    },
    compile: {
      running: translate('console_task_notice_kinds_compile_running', '知识编译执行中'),
      completed: translate('console_task_notice_kinds_compile_completed', '知识编译成功'),
      failed: translate('console_task_notice_kinds_compile_failed', '知识编译失败'),
      partial: translate('console_task_notice_kinds_compile_partial', '知识编译部分完成'),
      cancelled: translate('console_task_notice_kinds_compile_cancelled', '知识编译已取消'),
    },
  } satisfies Record<TaskKind, TaskKindTitles>,
}));
