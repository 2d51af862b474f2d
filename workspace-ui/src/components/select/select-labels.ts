/*
 * Holds the select's built-in texts for each interface language. The `Record` type makes the
 * compiler demand a full set for every `UiLocale`, so a new text must be added to the interface
 * and to both languages.
 */
import type { UiLocale } from '@ui-base/language/ui-language';

/** These labels follow the select's own locale, which may differ from the interface's. */
export const SELECT_LABELS: Record<UiLocale, SelectLabels> = {
  'en-US': {
    remove: (option) => `Remove ${option}`,
    more: (count) => `${count} more selected`,
    placeholder: 'Select',
    search: 'Search options',
    clear: 'Clear search',
    empty: 'No matching options',
    loading: 'Loading options…',
    searching: 'Searching options…',
  },
  'zh-CN': {
    remove: (option) => `移除${option}`,
    more: (count) => `还有 ${count} 项已选`,
    placeholder: '请选择',
    search: '搜索选项',
    clear: '清空搜索',
    empty: '没有匹配的选项',
    loading: '正在加载选项…',
    searching: '正在检索选项…',
  },
};

export interface SelectLabels {
  /**
   * Takes the option's plain text, since the result becomes an `aria-label`.
   */
  remove(option: string): string;
  /**
   * Counts the selected options left without a tag, not the whole selection.
   */
  more(count: number): string;
  placeholder: string;
  search: string;
  clear: string;
  empty: string;
  loading: string;
  searching: string;
}
