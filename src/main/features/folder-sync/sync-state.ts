import { textFor } from '@desktop-kit/services/interface-language';
import type { FolderSyncState } from '@shared/folder-sync';
import {
  type FolderSyncRule,
  isLocalFolderMissing,
  localFolderMissing,
  toPublicRule,
  userNeedsOf,
} from './sync-rule';

export interface SyncRefusal {
  ok: boolean;
  error?: string;
  /** Whether to store the error on the rule. */
  shouldRecord?: boolean;
}

/** `targetKey` is that of the active connection, and empty while no server is connected. */
export function buildState(
  rules: readonly FolderSyncRule[],
  targetKey: string,
  running: ReadonlySet<string>,
): FolderSyncState {
  if (!targetKey) return { activeCount: 0, needsUserCount: 0, rules: [] };
  const viewOf = (rule: FolderSyncRule) => toPublicRule(rule, running.has(rule.id));
  const ours = rules.filter((rule) => rule.targetKey === targetKey);
  const others = rules.filter((rule) => rule.targetKey !== targetKey);
  return {
    activeCount: ours.filter(({ enabled }) => enabled).length,
    needsUserCount: ours.filter((rule) => userNeedsOf(rule).length > 0).length,
    rules: ours.map(viewOf),
    ...(others.length > 0 && { otherRules: others.map(viewOf) }),
  };
}

/** Returns the reason why the rule can't run now, or null if it can. */
export function findRefusal(rule: FolderSyncRule, targetKey: string, isSilent: boolean): SyncRefusal | null {
  if (isLocalFolderMissing(rule)) return { ok: false, error: localFolderMissing(), shouldRecord: true };
  if (!targetKey) {
    const error = textFor(
      '请先连接 Quorindale 服务后再同步',
      'Connect to a Quorindale server before syncing',
    );
    return { ok: false, error, shouldRecord: !isSilent };
  }
  if (rule.targetKey !== targetKey) {
    const error = textFor(
      '该同步规则绑定于其他连接或数据空间，已跳过同步以防串号上传',
      'This folder belongs to another connection or space, so it was not synced',
    );
    return isSilent ? { ok: true } : { ok: false, error };
  }
  return null;
}
