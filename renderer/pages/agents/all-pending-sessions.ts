import { DesktopApi } from '@renderer/platform/ipc/desktop-api';

const ALL_AGES_IN_DAYS = 100_000;

/** Returns these agents' pending sessions, loaded or not, or else the loaded ones. */
export async function allPendingSessions(agentIds: string[], loadedIds: string[]): Promise<string[]> {
  try {
    const found = await Promise.all(
      agentIds.map((agentId) => DesktopApi.activity.recentUncommitted({ agentId, days: ALL_AGES_IN_DAYS })),
    );
    return found.flatMap(({ ids }) => ids);
  } catch {
    return loadedIds;
  }
}
