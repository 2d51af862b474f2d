/*
 * Holds the wording of the file search: the input, its filters, the messages for empty or failed
 * searches, and the result counts. Fixed wording is stored as strings, while wording that contains
 * a count or label is a function that passes its arguments to the translation as named values.
 * Texts that differ by search mode or content level are grouped in nested objects and an array.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/**
 * searchModePlaceholders and searchModeHints use the same four keys, find, search, grep and glob,
 * so a new mode needs an entry in both. searchLevelLabels is read by position: index 0 is L0,
 * although its translation key ends in 1. In searchInvalidPattern the doubled backslash is a
 * string escape, and the user sees a single one before the star.
 */
export const fileBrowserSearchTexts = memoCopy(() => ({
  searchPlaceholder: translate('file_browser_search_placeholder', '搜索文件和内容'),
  searchTitle: translate('file_browser_search_title', '搜索文件和内容'),
  searchEmptyTitle: translate('file_browser_search_empty_title', '开始搜索'),
  searchHint: translate('file_browser_search_hint', '输入关键词后即可搜索上下文文件或目录'),
  searchEmpty: translate('file_browser_search_empty', '没有匹配的资源'),
  searchIncomplete: translate('file_browser_search_incomplete', '只搜索了部分文件，请选择目录缩小范围'),
  searchFailed: translate('file_browser_search_failed', '搜索失败'),
  searchInvalidPattern: translate(
    'file_browser_search_invalid_pattern',
    '正则表达式无效。请使用 ^test.* 匹配行首为 test 的内容；查找星号本身请用 \\*。',
  ),
  searchErrorDetails: translate('file_browser_search_error_details', '错误详情'),
  searchAdvanced: translate('file_browser_search_advanced', '高级选项'),
  searchClear: translate('file_browser_search_clear', '清空'),
  searchScopes: translate('file_browser_search_scopes', '目录'),
  searchPickScope: translate('file_browser_search_pick_scope', '选择目录'),
  searchAllScopes: translate('file_browser_search_all_scopes', '全部目录'),
  searchCancelScopes: translate('file_browser_search_cancel_scopes', '取消'),
  searchConfirmScopes: translate('file_browser_search_confirm_scopes', '确认'),
  searchScopesUnsupported: translate('file_browser_search_scopes_unsupported', '当前范围不支持按目录筛选'),
  searchLevels: translate('file_browser_search_levels', '内容'),
  searchTime: translate('file_browser_search_time', '时间'),
  searchCreatedAt: translate('file_browser_search_created_at', '按创建时间'),
  searchUpdatedAt: translate('file_browser_search_updated_at', '按更新时间'),
  searchSince: translate('file_browser_search_since', '起始时间'),
  searchUntil: translate('file_browser_search_until', '结束时间'),
  searchIgnoreCase: translate('file_browser_search_ignore_case', '忽略大小写'),
  searchFilterUnsupported: translate('file_browser_search_filter_unsupported', '当前检索方式不支持此筛选'),
  // States an exact total: 12 gives '检索到 12 条结果'.
  searchResultCount: (count: number) =>
    translate('file_browser_search_result_count', '检索到 {count} 条结果', { count }),
  // For a count that is only a lower bound: 50 gives '检索到 50+ 条结果'. The plus sign is in the text,
  // so pass the bare number.
  searchResultCountOrMore: (count: number) =>
    translate('file_browser_search_result_count_or_more', '检索到 {count}+ 条结果', { count }),
  // Says how many of the most relevant results are shown and makes no claim about a total.
  searchBestResults: (count: number) =>
    translate('file_browser_search_best_results', '最相关的 {count} 条结果', { count }),
  searchVia: translate('file_browser_search_via', '检索方式'),
  searchVectorMode: translate('file_browser_search_vector_mode', '向量检索方式'),
  searchSwitchMode: translate('file_browser_search_switch_mode', '切换'),
  searchAdvancedLabel: translate('file_browser_search_advanced_label', '高级筛选'),
  // Takes the count as a string, so the caller decides its format. '高级筛选' and '2' give '高级筛选（2）',
  // with the full-width brackets coming from the text.
  searchAdvancedLabelWithCount: (label: string, formattedCount: string) =>
    translate('file_browser_search_advanced_label_with_count', '{label}（{formattedCount}）', {
      label,
      formattedCount,
    }),
  searchLevelLabels: [
    translate('file_browser_search_level_labels_1', 'L0 摘要'),
    translate('file_browser_search_level_labels_2', 'L1 概览'),
    translate('file_browser_search_level_labels_3', 'L2 全文'),
  ],
  searchModePlaceholders: {
    find: translate('file_browser_search_mode_placeholders_find', '搜索文件或目录'),
    search: translate('file_browser_search_mode_placeholders_search', '输入需要结合会话理解的问题'),
    grep: translate('file_browser_search_mode_placeholders_grep', '输入正文正则，例如 test.*'),
    glob: translate('file_browser_search_mode_placeholders_glob', '输入文件模式，例如 **/*.md'),
  },
  searchModeHints: {
    find: translate('file_browser_search_mode_hints_find', '基于向量匹配的语义检索'),
    search: translate('file_browser_search_mode_hints_search', '携带上下文的语义检索'),
    grep: translate('file_browser_search_mode_hints_grep', '按正则表达式检索正文'),
    glob: translate('file_browser_search_mode_hints_glob', '按通配符匹配文件名'),
  },
}));
