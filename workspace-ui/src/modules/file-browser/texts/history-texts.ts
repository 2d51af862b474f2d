/*
 * Holds the wording for browsing, comparing, copying and rolling back file versions. Callers get
 * it by calling the exported function, and the workflow texts spread the same object into their
 * own. An entry added or renamed here therefore changes both HistoryTexts and WorkflowTexts.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/**
 * Every entry is a plain string, so nothing here takes a value at run time. The 500 in
 * historyLimit is part of the sentence: if the number of listed snapshots changes, the text has to
 * be edited too. rollbackHint and rollbackUnchanged describe the same rule, that a rollback to
 * identical content makes no new version, and must stay in agreement.
 */
export const fileBrowserHistoryTexts = memoCopy(() => ({
  selectFile: translate('file_browser_preview_workflow_select_file', '选择文件'),
  selectVersion: translate('file_browser_preview_workflow_select_version', '选择历史版本'),
  comparisonVersion: translate('file_browser_preview_workflow_comparison_version', '对比版本'),
  latest: translate('file_browser_preview_workflow_latest', '最新'),
  rollback: translate('file_browser_preview_workflow_rollback', '回滚至此版本'),
  rollbackBadge: translate('file_browser_preview_workflow_rollback_badge', '回滚'),
  deletedBadge: translate('file_browser_preview_workflow_deleted_badge', '已删除'),
  deletedVersion: translate(
    'file_browser_preview_workflow_deleted_version',
    '此版本的文件已被删除，暂无正文',
  ),
  rollbackTitle: translate('file_browser_preview_workflow_rollback_title', '回滚此文档至此版本？'),
  rollbackConfirm: translate('file_browser_preview_workflow_rollback_confirm', '确定回滚'),
  rollbackHint: translate(
    'file_browser_preview_workflow_rollback_hint',
    '将用所选历史版本替换当前文件，其他文件不受影响。内容一致时不会生成新版本。',
  ),
  rollbackUnchanged: translate(
    'file_browser_preview_workflow_rollback_unchanged',
    '所选版本内容与当前文件一致，未生成新版本',
  ),
  rollbackSaved: translate('file_browser_preview_workflow_rollback_saved', '回滚已完成'),
  historyEmpty: translate('file_browser_preview_workflow_history_empty', '暂无历史版本'),
  historyLimit: translate('file_browser_preview_workflow_history_limit', '最多显示最近 500 条快照。'),
  compareChanges: translate('file_browser_preview_workflow_compare_changes', '查看变更'),
  noChanges: translate('file_browser_preview_workflow_no_changes', '两个版本的内容相同。'),
  addedLines: translate('file_browser_preview_workflow_added_lines', '新增内容'),
  removedLines: translate('file_browser_preview_workflow_removed_lines', '删除内容'),
  copyPath: translate('file_browser_preview_workflow_copy_path', '复制文件路径'),
  pathCopied: translate('file_browser_preview_workflow_path_copied', '路径已复制'),
  copyOriginal: translate('file_browser_preview_workflow_copy_original', '复制原文'),
  copied: translate('file_browser_preview_workflow_copied', '已复制'),
  historyView: translate('file_browser_preview_workflow_history_view', '历史版本正文视图'),
  historyPreview: translate('file_browser_preview_workflow_history_preview', '预览'),
  historyMarkdown: translate('file_browser_preview_workflow_history_markdown', '源码'),
  version: translate('file_browser_preview_workflow_version', '版本'),
}));

/**
 * Taken from the builder's result, so the type can't drift from the texts.
 */
export type HistoryTexts = ReturnType<typeof fileBrowserHistoryTexts>;
