/*
 * Turns the status, kind, mode and trigger strings of compile runs into display text, and the
 * reason for an empty run into a sentence. The tables hold a translation key with a Chinese
 * default, and labelOf passes both to the translate function at call time, so the text follows the
 * caller's language. A value without an entry is handled differently by each function: a status
 * gives undefined, a kind gives the text for unknown, and a mode or trigger is shown as it came.
 */
import type { Translate } from '../model/translate';

/** Texts as pairs of a translation key and its Chinese default. */
type Labels = ReadonlyMap<string, [key: string, chinese: string]>;

const STATUS_LABELS: Labels = new Map([
  ['pending', ['compile_execution_in_queue', '排队中']],
  ['queued', ['compile_execution_in_queue', '排队中']],
  ['committing', ['compile_execution_committing', '提交产物']],
  ['running', ['compile_execution_running', '执行中']],
  ['cancelling', ['compile_execution_cancelling', '终止中']],
  ['completed', ['completed', '已完成']],
  ['failed', ['execution_failed', '失败']],
  ['terminated', ['compile_execution_terminated', '已终止']],
  ['unknown', ['unknown', '未知']],
]);

const KIND_LABELS: Labels = new Map([
  ['initialization', ['compile_execution_initialization', '初始化创建']],
  ['manual', ['compile_execution_manual_update', '手动更新']],
  ['scheduled', ['compile_execution_scheduled_update', '定时更新']],
  ['human-edit', ['compile_execution_human_edit', '人工编辑']],
  ['bot-edit', ['compile_execution_bot_edit', 'HalvetBot 修改']],
  ['rollback', ['rollback', '回滚']],
  ['compile', ['knowledge_compile', '上下文编译']],
]);

const MODE_LABELS: Labels = new Map([
  ['full', ['compile_run_mode_full', '全量']],
  ['incremental', ['compile_run_mode_incremental', '增量']],
]);

/**
 * Translates trigger names into keys of KIND_LABELS, so that both share one set of texts:
 * 'restore' becomes 'rollback' and reads 回滚. A kind added here also needs an entry there, or its
 * label falls back to 未知.
 */
const TRIGGER_KINDS = new Map([
  ['initial', 'initialization'],
  ['manual', 'manual'],
  ['scheduled', 'scheduled'],
  ['restore', 'rollback'],
]);

/** Returns nothing for a status that has no label. */
export const compileRunStatusLabel = (status: string, t: Translate) => labelOf(STATUS_LABELS, status, t);

export const compileTriggerLabel = (kind: string, t: Translate) =>
  labelOf(KIND_LABELS, kind, t) ?? t('unknown', {}, '未知');

/** Labels a trigger as the server names it. An unknown one is shown as it was sent. */
export function runTriggerLabel(trigger: string, t: Translate): string {
  const kind = TRIGGER_KINDS.get(trigger);
  return kind ? compileTriggerLabel(kind, t) : trigger;
}

export const runModeLabel = (mode: string, t: Translate) => labelOf(MODE_LABELS, mode, t) ?? mode;

/** Explains why a completed run has no outputs. */
export function outputsStatusText(noopReason: string | null | undefined, t: Translate): string {
  switch (noopReason) {
    case 'empty_sources':
      return t('compile_outputs_empty_sources', {}, '源目录不存在内容，跳过此次编译执行，无产出文件');
    case 'no_changes':
      return t('compile_outputs_no_changes', {}, '源目录增量编译无内容变化，跳过此次编译执行，无产出文件');
    default:
      return t('compile_outputs_empty', {}, '此操作已记录，暂无产出文件');
  }
}

/**
 * Yields undefined on a miss instead of a fallback text, which is what lets callers choose their
 * own with ??.
 */
function labelOf(labels: Labels, value: string, t: Translate): string | undefined {
  const label = labels.get(value);
  return label && t(label[0], {}, label[1]);
}
