/*
 * Renders one coloured tag per category count, in the order received. Sorting and dropping empty
 * categories is left to summarizeMemoryChanges.
 */
import type { InterfaceLanguage } from '@shared/preferences';
import { Tag } from 'antd';
import { MemoryCategories, memoryCategoryLabel } from './memory-categories';
import type { MemoryChangeSummary } from './memory-changes';

interface CategoryTagsProps {
  counts: MemoryChangeSummary['categoryCounts'];
  language?: InterfaceLanguage;
  separator?: string;
}

/**
 * With the defaults, a count of 5 for events reads '事件 · 5'.
 */
export const CategoryTags = ({ counts, language = 'zh-CN', separator = ' · ' }: CategoryTagsProps) =>
  counts.map(({ cat, count }) => (
    <Tag key={cat} color={MemoryCategories[cat].color}>
      {memoryCategoryLabel(cat, language) + separator + count}
    </Tag>
  ));
