/*
 * Supplies the picker's texts, each as a translation key with its Chinese wording.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/**
 * `ContextPickerContent` fills in `{count}`, so a translation has to keep that placeholder.
 */
export const contextPickerLabels = memoCopy(() => ({
  title: translate('context_picker_title', '选择文件或目录'),
  search: translate('context_picker_search', '搜索名称'),
  selected: translate('context_picker_selected', '已选：'),
  unselected: translate('context_picker_unselected', '未选择'),
  clearSearch: translate('context_picker_clear_search', '清空搜索'),
  selectedCount: translate('context_picker_selected_count', '已选 {count} 个'),
  cancel: translate('context_picker_cancel', '取消'),
  confirm: translate('context_picker_confirm', '确定'),
  empty: translate('context_picker_empty', '没有匹配的文件或目录'),
}));

/**
 * Derived from the object, so a new label is at once part of the type.
 */
export type ContextPickerLabels = ReturnType<typeof contextPickerLabels>;
