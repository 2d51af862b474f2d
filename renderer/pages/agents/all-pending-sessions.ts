import type { PendingAssets } from '@renderer/agent-model/pending-assets';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';

const ALL_AGES_IN_DAYS = 100_000;

/**
 * Returns these agents' pending sessions, loaded or not. If they can't be listed, only the loaded ones are synced, and
 * it fails if no loaded asset is pending.
 */
export async function allPendingSessions(
  agentIds: string[],
  loaded: Pick<PendingAssets, 'sessionIds' | 'totalPendingCount'>,
): Promise<string[]> {
  try {
    const found = await Promise.all(
      agentIds.map((agentId) => DesktopApi.activity.recentUncommitted({ agentId, days: ALL_AGES_IN_DAYS })),
    );
    return found.flatMap(({ ids }) => ids);
  } catch (error) {
    if (loaded.totalPendingCount === 0) throw error;
    return loaded.sessionIds;
  }
}
