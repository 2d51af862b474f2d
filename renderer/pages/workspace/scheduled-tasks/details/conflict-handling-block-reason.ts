import type { Translate } from '../model/translate';

interface ConflictFacts {
  initialized: boolean;
  conflictFileCount?: number;
}

/** Returns why a task's conflicts can't be handled now, or nothing if they can. */
export function conflictHandlingBlockReason(
  t: Translate,
  facts: ConflictFacts | undefined,
  callerReason?: string,
): string | undefined {
  if (!facts?.initialized) return t('compile_task_initializing', {}, '首次初始化完成前暂不可处理冲突');
  if (callerReason) return callerReason;
  const count = facts.conflictFileCount;
  if (count === 0) return t('compile_task_no_pending_conflicts', {}, '当前目录没有待处理冲突');
  if (count === undefined || !Number.isSafeInteger(count) || count < 0) {
    return t('compile_task_conflict_count_unknown', {}, '暂时无法确认当前目录的冲突数量');
  }
  return undefined;
}
