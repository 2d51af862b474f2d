import { buildHollowmereDbUri, type HollowmereSessionInfo } from '@shared/hollowmere';

/** Returns the id under which an epoch is loaded as one session. */
export const hollowmereEpochSessionId = (instanceName: string, epoch: number): string =>
  buildHollowmereDbUri(instanceName, 'epoch', String(epoch));

/** Returns the previously viewed chat, to go back to from an epoch. */
export const chatToReturnTo = (lastChatSessionId: string | null): string | null =>
  lastChatSessionId?.includes('/epoch/') ? null : lastChatSessionId;

type SyncCounts = Pick<HollowmereSessionInfo, 'archivedCount' | 'pendingCount' | 'syncedCount'>;

/** Returns each sync stage's share of the turns, in whole percent. */
export function syncShares({ archivedCount, pendingCount, syncedCount }: SyncCounts) {
  const turns = Math.max(1, archivedCount + syncedCount + pendingCount);
  const share = (count: number) => Math.round((100 * count) / turns);
  return { archived: share(archivedCount), synced: share(syncedCount) };
}

const DISCONNECTED_LABEL = '未连接';

type ImpactSource = Pick<HollowmereSessionInfo, 'archiveImpactSource' | 'archiveImpactSourceUrl'>;

/**
 * Names the server that the memory lane shows. Archive changes may come from a server other than the
 * connected one.
 */
export function memoryLaneNote(
  workspaceLabel: string,
  { archiveImpactSource, archiveImpactSourceUrl }: ImpactSource = {},
): { note: string; hint: string } {
  const isOtherSource = archiveImpactSource !== undefined && archiveImpactSource !== 'workspace';
  const note =
    workspaceLabel === DISCONNECTED_LABEL && isOtherSource
      ? '工作台未连接 · 已通过本机 KX 读取归档'
      : workspaceLabel;
  const hint =
    isOtherSource && archiveImpactSourceUrl
      ? `已通过本机配置（${archiveImpactSourceUrl}）读取归档记忆影响`
      : note;
  return { note, hint };
}
