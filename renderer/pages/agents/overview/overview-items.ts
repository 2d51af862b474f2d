import type { PendingItem } from '@renderer/agent-model/pending-assets';

export type PendingCategory = 'all' | PendingItem['kind'];

export function countByCategory(items: PendingItem[]): Record<PendingCategory, number> {
  const count = (kind: PendingItem['kind']) => items.filter((item) => item.kind === kind).length;
  return {
    all: items.length,
    sessions: count('sessions'),
    memories: count('memories'),
    skills: count('skills'),
    exclusive: count('exclusive'),
  };
}

export const itemsOfCategory = (items: PendingItem[], category: PendingCategory): PendingItem[] =>
  category === 'all' ? items : items.filter(({ kind }) => kind === category);
