/*
 * Supplies the translated texts of the option panel, with Chinese fallbacks, and merges a host's
 * own texts over them.
 */
import { memoCopy, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

const scopeSwitcherLabels = memoCopy(() => ({
  loading: translate('scope_switcher_loading', '加载中…'),
  searchPlaceholder: translate('scope_switcher_search_placeholder', '搜索'),
  empty: translate('scope_switcher_empty', '暂无选项'),
  noMatch: translate('scope_switcher_no_match', '没有匹配项'),
  error: translate('scope_switcher_error', '选项加载失败'),
}));

export type ScopeSwitcherLabels = ReturnType<typeof scopeSwitcherLabels>;

/** A host's custom text for an empty list also applies to an empty search. */
export function mergeScopeSwitcherLabels(own: Partial<ScopeSwitcherLabels> = {}): ScopeSwitcherLabels {
  // `own.empty` becomes the default for `noMatch` before `own` is merged: `{ empty: 'None saved'
  // }` changes both messages, while without it `noMatch` keeps its own translation.
  const defaults = scopeSwitcherLabels();
  return mergeLocaleCopy({ ...defaults, noMatch: own.empty ?? defaults.noMatch }, own);
}
