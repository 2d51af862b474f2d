import { countOf } from '@renderer/language/count-of';
import { pickText } from '@renderer/language/pick-text';
import type { BatchSnapshot } from '@shared/batch';
import type { InterfaceLanguage } from '@shared/preferences';
import type { PendingAssets } from './pending-assets';

type BatchEnd = Pick<BatchSnapshot, 'succeeded' | 'skipped' | 'failed' | 'cancelled' | 'items'>;

interface Counts extends Omit<BatchEnd, 'items'> {
  /** How many succeeded or were skipped, although the server doesn't hold all of them. */
  leftOut: number;
}

export interface AssetSyncOutcome extends Counts {
  ok: boolean;
  message: string;
  totalRequested: number;
}

type BatchOperation = (ids: string[], skipDone: boolean) => Promise<BatchEnd>;

export interface AssetSyncOperations {
  commitSessions: BatchOperation;
  syncMemories: BatchOperation;
  syncSkills: BatchOperation;
}

/** Syncs all of an agent's pending assets. If a whole batch fails, all its items count as failed. */
export async function syncAgentPendingAssets(
  agentName: string,
  pending: PendingAssets,
  language: InterfaceLanguage,
  { commitSessions, syncMemories, syncSkills }: AssetSyncOperations,
): Promise<AssetSyncOutcome> {
  const batches: [BatchOperation, string[]][] = [
    [commitSessions, pending.sessionIds],
    [syncMemories, [...pending.memoryIds, ...pending.exclusiveIds]],
    [syncSkills, pending.skillIds],
  ];
  const started = batches.filter(([, ids]) => ids.length);
  if (!started.length) {
    const message = pickText(language, '未发现待同步的资产', 'Found nothing to sync');
    const none = { succeeded: 0, skipped: 0, failed: 0, cancelled: 0, leftOut: 0 };
    return { ok: true, message, ...none, totalRequested: 0 };
  }

  const ended = await Promise.all(
    started.map(async ([run, ids]): Promise<Counts> => {
      try {
        const end = await run(ids, true);
        return { ...end, leftOut: end.items.filter(({ isLeftOut }) => isLeftOut).length };
      } catch {
        return { succeeded: 0, skipped: 0, failed: ids.length, cancelled: 0, leftOut: 0 };
      }
    }),
  );
  const sum = (name: keyof Counts) => ended.reduce((total, counts) => total + counts[name], 0);
  return summarizeAssetSync(
    agentName,
    language,
    {
      succeeded: sum('succeeded'),
      skipped: sum('skipped'),
      failed: sum('failed'),
      cancelled: sum('cancelled'),
      leftOut: sum('leftOut'),
    },
    started.reduce((total, [, ids]) => total + ids.length, 0),
  );
}

function summarizeAssetSync(
  name: string,
  language: InterfaceLanguage,
  counts: Counts,
  totalRequested: number,
): AssetSyncOutcome {
  const { failed, cancelled } = counts;
  const message = pickText(language, chineseSummary, englishSummary)(name, counts);
  return { ok: failed === 0 && cancelled === 0, message, ...counts, totalRequested };
}

function chineseSummary(name: string, { succeeded, skipped, failed, cancelled, leftOut }: Counts): string {
  if (failed > 0) {
    return `${name} 同步完成：成功 ${succeeded} 项，失败 ${failed} 项${skipped > 0 ? `，跳过 ${skipped} 项` : ''}`;
  }
  if (cancelled > 0) return `已取消 ${name} 同步（成功 ${succeeded} 项，取消 ${cancelled} 项）`;
  if (leftOut > 0) return `${name} 同步完成，${leftOut} 项尚未全部同步`;
  if (skipped > 0 && succeeded === 0) return `${name} 的资产均已是最新`;
  return `已同步 ${name} ${succeeded} 项资产${skipped > 0 ? `（${skipped} 项已是最新）` : ''}`;
}

function englishSummary(name: string, { succeeded, skipped, failed, cancelled, leftOut }: Counts): string {
  if (failed > 0) {
    return `Sync finished for ${name}: ${succeeded} synced, ${failed} failed${skipped > 0 ? `, ${skipped} skipped` : ''}`;
  }
  if (cancelled > 0) return `Sync cancelled for ${name} (${succeeded} synced, ${cancelled} cancelled)`;
  if (leftOut > 0) return `Sync finished for ${name}: ${countOf(leftOut, 'asset')} not fully synced`;
  if (skipped > 0 && succeeded === 0) return `${name} assets are already up to date`;
  return `Synced ${countOf(succeeded, 'asset')} for ${name}${skipped > 0 ? ` (${skipped} already up to date)` : ''}`;
}
