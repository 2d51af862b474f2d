/*
 * Holds the colour, labels and display order of the memory categories, and finds the category of a
 * record. Callers pass the result of memoryCategoryOf to MemoryCategories for the colour and to
 * memoryCategoryLabel for the text.
 */
import { pickText } from '@renderer/language/pick-text';
import type { MemoryCategory, MemoryChangeItem } from '@shared/memories';
import type { InterfaceLanguage } from '@shared/preferences';

interface CategoryLook {
  /** An antd tag colour. */
  color: string;
  label: string;
  labelEn: string;
}

/** The categories, in display order. */
export const MemoryCategories: Readonly<Record<MemoryCategory, CategoryLook>> = {
  profile: { color: 'purple', label: '用户画像 Profile', labelEn: 'Profile' },
  entities: { color: 'blue', label: '实体', labelEn: 'Entities' },
  events: { color: 'cyan', label: '事件', labelEn: 'Events' },
  preferences: { color: 'green', label: '偏好', labelEn: 'Preferences' },
  cases: { color: 'orange', label: '案例', labelEn: 'Cases' },
  patterns: { color: 'gold', label: '模式', labelEn: 'Patterns' },
  experiences: { color: 'magenta', label: '轨迹经验', labelEn: 'Experiences' },
  trajectories: { color: 'magenta', label: '轨迹', labelEn: 'Trajectories' },
  soul: { color: 'purple', label: 'Soul', labelEn: 'Soul' },
  other: { color: 'default', label: '记忆', labelEn: 'Memories' },
};

/**
 * Object.keys keeps the insertion order of these keys, so moving an entry in MemoryCategories also
 * reorders the summaries. The cast is needed because Object.keys returns plain strings.
 */
export const MEMORY_CATEGORY_ORDER = Object.keys(MemoryCategories) as MemoryCategory[];

/** The kinds of memory that a commit can affect. */
export const MEMORY_COVERAGE_LABELS = ['用户画像 Profile', '实体', '事件', '偏好', '案例', '轨迹经验'];

/**
 * These ids double as folder names in the URI. A profile is recognised separately, and 'soul' has
 * no folder here, so it must come from the record itself.
 */
const CATEGORIES_WITH_FOLDER = [
  'entities',
  'events',
  'preferences',
  'cases',
  'patterns',
  'experiences',
  'trajectories',
] as const;

/** Older records have no category, so it is derived from their URI. */
export function memoryCategoryOf({
  memoryCategory,
  uri,
}: Pick<MemoryChangeItem, 'uri'> & Partial<MemoryChangeItem>): MemoryCategory {
  // A recorded category wins over anything the address suggests.
  if (memoryCategory) return memoryCategory;
  const address = uri.toLowerCase();
  if (address.endsWith('/profile.md') || address.includes('/memories/profile')) return 'profile';
  // The slashes on both sides demand a whole folder name: '/memories/cases/a.md' gives 'cases',
  // but '/memories/cases.md' gives 'other'.
  return CATEGORIES_WITH_FOLDER.find((category) => address.includes(`/memories/${category}/`)) ?? 'other';
}

export const memoryCategoryLabel = (category: MemoryCategory, language: InterfaceLanguage): string =>
  pickText(language, MemoryCategories[category].label, MemoryCategories[category].labelEn);
