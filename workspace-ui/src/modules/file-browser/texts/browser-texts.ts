/*
 * Holds the browser's own texts as functions that return them, not as constants, so they are read
 * by calling, as mergeBrowserLabels does. Each text pairs a translation key with its Chinese
 * wording. Texts that need a value are functions themselves and pass it under the name that stands
 * in braces in the wording.
 */
import { uiLocale } from '@ui-base/language/ui-language';
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import { fileBrowserSearchTexts } from './search-texts';

/**
 * The keys also define what a host can reword, since FileBrowserLabels is derived from this
 * result; renaming one changes that interface. The search texts are spread first, so a key of the
 * same name below would replace theirs.
 */
export const fileBrowserTexts = memoCopy(() => ({
  ...fileBrowserSearchTexts(),
  /** Shown under resources. Only a host has one. */
  previewModelNotice: '',
  previewAiGenerated: translate('file_browser_preview_ai_generated', 'AI 生成'),
  // The wording shows only the formatted number, while the plain count is passed along for the
  // translation. With a locale that groups by commas, 12345 becomes "12,345". The locale is read
  // at each call.
  formatCharacterCount: (count: number) =>
    translate('file_browser_format_character_count', '{formattedCount} 字符数', {
      count,
      formattedCount: count.toLocaleString(uiLocale()),
    }),
  // Expects a time that is already formatted, as it is inserted unchanged.
  formatPreviewUpdatedAt: (time: string) =>
    translate('file_browser_format_preview_updated_at', '更新于 {time}', { time }),
  accessDenied: translate('file_browser_access_denied', '无权查看此节点。'),
  traverseOnly: translate('file_browser_traverse_only', '此目录仅可展开以访问有权限的子节点。'),
  systemDirectory: translate('file_browser_system_directory', '选择此目录中的文件以预览内容。'),
  empty: translate('file_browser_empty', '从左侧选中一个文件预览'),
  endedFiles: translate('file_browser_ended_files', '界面停止了响应，已重新加载。此前刚打开的文件：'),
  keptDrafts: translate('file_browser_kept_drafts', '未保存的草稿'),
  error: translate('file_browser_error', '此文件或目录加载失败'),
  retry: translate('file_browser_retry', '重试'),
  refresh: translate('file_browser_refresh', '刷新'),
  loading: translate('file_browser_loading', '加载中…'),
  searchDismiss: translate('file_browser_search_dismiss', 'Esc 退出'),
  searchLoading: translate('file_browser_search_loading', '搜索中…'),
  previewMode: translate('file_browser_preview_mode', '预览'),
  sourceMode: translate('file_browser_source_mode', '源码'),
  copyPath: translate('file_browser_copy_path', '复制路径'),
  copyContent: translate('file_browser_copy_content', '复制内容'),
  copyContentCopied: translate('file_browser_copy_content_copied', '已复制'),
  download: translate('file_browser_download', '下载'),
  history: translate('file_browser_history', '查看历史版本'),
  importPack: translate('file_browser_import_pack', '导入 .kxpack'),
  exportPack: translate('file_browser_export_pack', '导出 .kxpack'),
  deleteFile: translate('file_browser_delete_file', '删除'),
  deleteTitle: translate('file_browser_delete_title', '删除文档？'),
  // The name goes into the confirmation as given, so the caller decides between a file name and a
  // longer path. The placeholder `{name}` has to stay in step with the key of the object passed
  // below.
  deleteMessage: (name: string) =>
    translate(
      'file_browser_delete_message',
      '你正在删除文件“{name}”，删除后，将从文件系统移除，且你连接的 Agent 不会再读到它。确认删除吗？',
      { name },
    ),
  deleteFailed: translate('file_browser_delete_failed', '删除文档失败'),
  // The notice after a deletion, which needs the name from the caller because the node itself is
  // gone by then.
  deleted: (name: string) => translate('file_browser_deleted', '已删除“{name}”', { name }),
  deleteConfirm: translate('file_browser_delete_confirm', '删除'),
  deleteCancel: translate('file_browser_delete_cancel', '取消'),
  viewSwitch: translate('file_browser_view_switch', '显示模式'),
  resizeTree: translate('file_browser_resize_tree', '调整目录树大小'),
  l0Summary: translate('file_browser_l0_summary', 'L0 摘要'),
  l1Overview: translate('file_browser_l1_overview', 'L1 概览'),
  emptyL0Summary: translate('file_browser_empty_l0_summary', '暂无 L0 摘要'),
  emptyL1Overview: translate('file_browser_empty_l1_overview', '暂无 L1 概览'),
  summaryEmpty: translate('file_browser_summary_empty', '暂无生成内容'),
  summaryFailed: translate('file_browser_summary_failed', '摘要加载失败。'),
}));

/**
 * One message for each area whose display can fail. They are kept apart from fileBrowserTexts, so
 * they are neither part of FileBrowserLabels nor merged with a host's wording by
 * mergeBrowserLabels.
 */
export const fileBrowserRenderErrorTexts = memoCopy(() => ({
  browser: translate('file_browser_render_errors_browser', '文件浏览器显示失败'),
  tree: translate('file_browser_render_errors_tree', '目录树显示失败'),
  preview: translate('file_browser_render_errors_preview', '文件预览失败'),
  search: translate('file_browser_render_errors_search', '搜索结果显示失败'),
}));
