/*
 * Turns the raw types, statuses and events of tasks into Chinese or English text, and types into
 * tag colours. Type lookups fall back to the raw type, while statuses are normalized first, so an
 * unlisted one still gets a label. Event messages reuse the status labels.
 */
import { pickText, textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { TaskExecutionEvent } from '@workspace-ui/server/tasks';
import { normalizeTaskStatus, type TaskStatus } from './background-task';

const TYPES = new Map<string, { chinese: string; english: string; color: string }>([
  ['add_resource', { chinese: '添加资源', english: 'Add Resource', color: 'blue' }],
  ['session_commit', { chinese: '抽取记忆', english: 'Extract Memory', color: 'purple' }],
  ['add_skill', { chinese: '导入技能', english: 'Import Skill', color: 'cyan' }],
  ['compile', { chinese: '上下文编译', english: 'Compile', color: 'green' }],
  ['connector_import', { chinese: '连接器导入', english: 'Connector Import', color: 'blue' }],
  ['admin_reindex', { chinese: '重建索引', english: 'Reindex', color: 'volcano' }],
  ['snapshot_restore_reindex', { chinese: '快照恢复索引', english: 'Snapshot Reindex', color: 'volcano' }],
  ['fs_rm', { chinese: '删除资源', english: 'Delete Resource', color: 'orange' }],
]);

/**
 * The record type demands an entry for each `TaskStatus`, so a status added to the filters doesn't
 * compile until it is labelled here.
 */
const STATUSES: Record<TaskStatus, [chinese: string, english: string]> = {
  pending: ['等待中', 'Pending'],
  running: ['进行中', 'Running'],
  cancelling: ['取消中', 'Cancelling'],
  completed: ['已完成', 'Completed'],
  failed: ['失败', 'Failed'],
  cancelled: ['已取消', 'Cancelled'],
  unknown: ['未知', 'Unknown'],
};

export function taskTypeLabel(type: string | undefined, language: InterfaceLanguage): string {
  const known = TYPES.get(type ?? '');
  if (known) return pickText(language, known.chinese, known.english);
  // An unlisted type such as `foo` is shown as it is; a missing or empty one becomes "Unknown".
  return type || pickText(language, '未知任务', 'Unknown');
}

export const taskTypeColor = (type: string | undefined): string | undefined => TYPES.get(type ?? '')?.color;

/**
 * The pair is spread into the Chinese and English arguments, so its order matters. A status such
 * as `paused` normalizes to `unknown` and reads "Unknown".
 */
export const taskStatusLabel = (status: string | undefined, language: InterfaceLanguage): string =>
  pickText(language, ...STATUSES[normalizeTaskStatus(status)]);

/** Explains how to repeat a failed task that has no retry. */
export function repeatHint(type: string | undefined, language: InterfaceLanguage): string {
  const text = textIn(language);
  switch (type) {
    case 'session_commit':
      return text('如需再次抽取，请重新同步该会话。', 'To extract again, sync the session again.');
    case 'compile':
      return text(
        '如需再次编译，请在定时任务中重新执行。',
        'To compile again, run it from the scheduled tasks.',
      );
    case 'fs_rm':
      return text('如需继续删除，请再次删除该资源。', 'To remove the resource, delete it again.');
    default:
      return text('如需重试，请重新导入。', 'To try again, import it again.');
  }
}

export function taskEventMessage(event: TaskExecutionEvent, language: InterfaceLanguage): string {
  const text = textIn(language);
  const { message, error, stage, status, operation } = event;
  // The first field that is filled wins, so an event with both an error and a stage shows only the
  // error.
  if (message) return String(message);
  if (error) return text(`记录到错误：${error}`, `Error recorded: ${error}`);
  if (stage) return text(`进入阶段：${stage}`, `Stage changed to ${stage}`);
  // The status is translated through its label, whereas stages and operations appear as the server
  // wrote them.
  if (status) return text('状态变更为 ', 'Status changed to ') + taskStatusLabel(status, language);
  if (operation) return text(`操作：${operation}`, `Operation: ${operation}`);
  return String(event.event_type || text('任务事件', 'Task event'));
}

/**
 * Strings are returned without the quotes that JSON would add; other values are indented by two
 * spaces.
 */
export const formatTaskResult = (value: unknown): string =>
  typeof value === 'string' ? value : JSON.stringify(value, null, 2);
