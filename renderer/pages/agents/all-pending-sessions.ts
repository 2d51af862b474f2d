import type { PendingAssets } from '@renderer/agent-model/pending-assets';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';

const ALL_AGES_IN_DAYS = 100_000;

/**
 * Returns these agents' pending sessions, loaded or not. Of an agent whose sessions can't be listed, only the loaded ones
 * are synced. Throws if nothing at all is pending then.
 */
export async function allPendingSessions(
  agentIds: string[],
  loaded: Pick<PendingAssets, 'sessionIds' | 'totalPendingCount'>,
): Promise<string[]> {
  const answers = await Promise.allSettled(
    agentIds.map((agentId) => DesktopApi.activity.recentUncommitted({ agentId, days: ALL_AGES_IN_DAYS })),
  );
  const found = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value.ids : []));
  const failure = answers.find((answer) => answer.status === 'rejected');
  if (!failure) return found;
  if (found.length === 0 && loaded.totalPendingCount === 0) throw failure.reason;
  return [...new Set([...loaded.sessionIds, ...found])];
}
