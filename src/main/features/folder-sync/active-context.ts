import type { FolderSyncState } from '@shared/folder-sync';
import { machineIdOf, type RemoteMachine } from '@shared/machines';
import { type FolderSyncRule, isLocalFolderMissing, LOCAL_FOLDER_MISSING, toPublicRule } from './sync-rule';

/** The active connection and machine. Rules that belong to others are hidden and don't run. */
export interface ActiveContext {
  /** Empty while no server is connected. */
  targetKey: string;
  /** Null for this machine. */
  machine: RemoteMachine | null;
}

export interface SyncRefusal {
  ok: boolean;
  error?: string;
  /** Whether to store the error on the rule. */
  shouldRecord?: boolean;
}

export function buildState(
  rules: readonly FolderSyncRule[],
  context: ActiveContext,
  running: ReadonlySet<string>,
): FolderSyncState {
  const machineId = machineIdOf(context.machine);
  const shown = rules.filter(
    (rule) =>
      context.targetKey !== '' && rule.targetKey === context.targetKey && rule.machineId === machineId,
  );
  return {
    activeCount: shown.filter(({ enabled }) => enabled).length,
    rules: shown.map((rule) => toPublicRule(rule, running.has(rule.id))),
  };
}

/** Returns the reason why the rule can't run now, or null if it can. */
export function findRefusal(
  rule: FolderSyncRule,
  context: ActiveContext,
  isSilent: boolean,
): SyncRefusal | null {
  if (rule.machineId !== machineIdOf(context.machine)) {
    return isSilent ? { ok: true } : { ok: false, error: '该同步规则属于其他机器，已跳过同步' };
  }
  if (isLocalFolderMissing(rule)) return { ok: false, error: LOCAL_FOLDER_MISSING, shouldRecord: true };
  if (!context.targetKey)
    return { ok: false, error: '请先连接 Quorindale 服务后再同步', shouldRecord: !isSilent };
  if (rule.targetKey !== context.targetKey) {
    const error = '该同步规则绑定于其他连接或数据空间，已跳过同步以防串号上传';
    return isSilent ? { ok: true } : { ok: false, error };
  }
  return null;
}
