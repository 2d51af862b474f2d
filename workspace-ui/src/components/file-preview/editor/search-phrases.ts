import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/** The texts of CodeMirror's search panel, by the English ones that it asks for. */
export const searchPhrases = memoCopy(() => ({
  Find: translate('file_preview_find', '查找'),
  Replace: translate('file_preview_find_replacement', '替换为'),
  next: translate('file_preview_find_next', '下一个'),
  previous: translate('file_preview_find_previous', '上一个'),
  'match case': translate('file_preview_find_case', '区分大小写'),
  regexp: translate('file_preview_find_regexp', '正则'),
  'by word': translate('file_preview_find_word', '全字匹配'),
  replace: translate('file_preview_replace', '替换'),
  'replace all': translate('file_preview_replace_all', '全部替换'),
  close: translate('file_preview_find_close', '关闭查找'),
  'current match': translate('file_preview_find_current', '当前匹配'),
  'on line': translate('file_preview_find_line', '所在行'),
  'replaced match on line $': translate('file_preview_replaced_line', '已替换第 $ 行的匹配'),
  'replaced $ matches': translate('file_preview_replaced_count', '已替换 $ 处匹配'),
}));
