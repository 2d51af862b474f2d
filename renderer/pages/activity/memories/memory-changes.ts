/*
 * Turns a list of memory changes into counts and into the short texts for its folded and expanded
 * states. The summary from summarizeMemoryChanges feeds formatChangeCounts and the category tags,
 * while the preview and action labels work from the list or its length.
 */
import { pickText } from '@renderer/language/pick-text';
import type { MemoryCategory, MemoryCategoryCounts, MemoryChangeItem } from '@shared/memories';
import type { InterfaceLanguage } from '@shared/preferences';
import { MEMORY_CATEGORY_ORDER, memoryCategoryOf } from './memory-categories';

/**
 * The three operation counts add up to total. The category counts need not, since they can come
 * from outside the list.
 */
export interface MemoryChangeSummary {
  addCount: number;
  updateCount: number;
  deleteCount: number;
  total: number;
  /** Omits empty categories. */
  categoryCounts: { cat: MemoryCategory; count: number }[];
}

/** Lists this long get a second toggle at the bottom. For shorter ones the top one is still visible. */
export const FOOTER_TOGGLE_MIN = 3;

/** Summarises changes, preferring the counts that came with them. */
export function summarizeMemoryChanges(
  changes: readonly MemoryChangeItem[],
  categoryCounts: MemoryCategoryCounts = {},
): MemoryChangeSummary {
  const addCount = changes.filter(({ op }) => op === 'add').length;
  // Whatever is neither an addition nor a deletion counts as an update, which keeps the three
  // counts equal to the total.
  const deleteCount = changes.filter(({ op }) => op === 'delete').length;
  // Only a missing count is worked out from the changes. A given 0 stands, and the filter below
  // then drops that category.
  const countOf = (category: MemoryCategory) =>
    categoryCounts[category] ?? changes.filter((change) => memoryCategoryOf(change) === category).length;
  // Starting from MEMORY_CATEGORY_ORDER fixes the order of the categories, whatever the order of
  // the changes.
  return {
    addCount,
    updateCount: changes.length - addCount - deleteCount,
    deleteCount,
    total: changes.length,
    categoryCounts: MEMORY_CATEGORY_ORDER.map((cat) => ({ cat, count: countOf(cat) })).filter(
      ({ count }) => count > 0,
    ),
  };
}

export function formatChangeCounts(
  { addCount, updateCount, deleteCount }: MemoryChangeSummary,
  language: InterfaceLanguage,
): string {
  // Picks the three words together, so they stay in the order in which they are destructured.
  const [added, updated, deleted] = pickText(
    language,
    ['新增', '修改', '删除'],
    ['added', 'updated', 'deleted'],
  );
  const counts = `+${addCount} ${added} / ~${updateCount} ${updated}`;
  // Deletions are mentioned only when there are some: two additions give '+2 added / ~0 updated'.
  return deleteCount > 0 ? `${counts} / -${deleteCount} ${deleted}` : counts;
}

export function changePreviewName(changes: readonly MemoryChangeItem[], language: InterfaceLanguage): string {
  // The optional chaining covers an empty list, which then gives an empty preview just like a
  // blank name.
  const name = changes[0]?.fileName.trim();
  if (!name) return '';
  return changes.length > 1 ? pickText(language, `${name} 等`, `${name}, etc.`) : name;
}

/**
 * Takes the total and not the list, so the caller decides what is counted. A total of 0 shares the
 * wording for a single change.
 */
export function changeFoldActionLabel(
  total: number,
  isExpanded: boolean,
  language: InterfaceLanguage,
): string {
  if (isExpanded) return pickText(language, '收起明细 ▴', 'Collapse ▴');
  return total <= 1
    ? pickText(language, '展开变更明细 ▾', 'Show details ▾')
    : pickText(language, `展开全部 ${total} 项 ▾`, `Expand all ${total} ▾`);
}

/** Whether the diff adds anything to the summary. */
export const hasDiffDetails = ({ diffPreview, summary }: MemoryChangeItem): boolean =>
  Boolean(diffPreview) && diffPreview !== summary;
