import type { BatchItemState } from '@shared/batch';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';

type SyncedMemory = Pick<BatchItemState, 'id' | 'syncedAt' | 'sessionId'>;
type SyncedSkill = Pick<BatchItemState, 'id' | 'remoteUri'>;

/** Returns the same list if it is already marked. */
export const markMemoriesSynced = (memories: LocalMemoryItem[], synced: SyncedMemory[]): LocalMemoryItem[] =>
  merge(memories, synced, (memory, { syncedAt, sessionId }) => ({
    syncUpToDate: true,
    held: memory.held?.state === 'held' ? memory.held : { state: 'held' },
    syncedAt: syncedAt ?? memory.syncedAt ?? new Date().toISOString(),
    syncedSessionId: sessionId ?? memory.syncedSessionId,
  }));

export const markSkillsSynced = (skills: LocalSkillItem[], synced: SyncedSkill[]): LocalSkillItem[] =>
  merge(skills, synced, (skill, { remoteUri }) => ({
    remoteSynced: true,
    remoteUri: remoteUri ?? skill.remoteUri,
    remoteDifference: undefined,
    held: undefined,
  }));

function merge<Item extends { id: string }, News extends { id: string }>(
  items: Item[],
  news: News[],
  changesOf: (item: Item, news: News) => Partial<Item>,
): Item[] {
  const newsOf = new Map(news.map((one) => [one.id, one]));
  let isChanged = false;
  const merged = items.map((item) => {
    const own = newsOf.get(item.id);
    if (!own) return item;
    const changes = changesOf(item, own);
    const keys = Object.keys(changes) as (keyof Item)[];
    if (keys.every((key) => changes[key] === item[key])) return item;
    isChanged = true;
    return { ...item, ...changes };
  });
  return isChanged ? merged : items;
}
