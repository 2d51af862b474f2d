/*
 * Builds the texts of the file tree: translated defaults, with the host's overrides merged over
 * them. The defaults sit behind a memoised function, so the translations are looked up on a call
 * and not when the module loads.
 */
import { type LocaleCopyOverrides, memoCopy, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import { nodeInfoTexts } from './node-info-texts';

const defaultLabels = memoCopy(() => ({
  search: translate('file_tree_search', '搜索文件 ⌘+K...'),
  refresh: translate('file_tree_refresh', '刷新文件树'),
  empty: translate('file_tree_empty', '暂无文件'),
  emptyDirectory: translate('file_tree_empty_directory', '该文件夹为空'),
  accessDenied: translate('file_browser_access_denied', '无权查看此节点。'),
  shared: translate('file_tree_shared', '共享'),
  system: translate('file_tree_system', '系统'),
  error: translate('file_tree_error', '加载失败'),
  retry: translate('file_tree_retry', '重试'),
  loadMore: translate('file_tree_load_more', '加载更多'),
  loading: translate('file_tree_loading', '加载中…'),
  expand: translate('file_tree_expand', '展开 {name}'),
  collapse: translate('file_tree_collapse', '收起 {name}'),
  infoFields: {
    /** Shown before the description only when a host names it. */
    description: '',
    triggerBehavior: translate('file_tree_info_field_trigger_behavior', '触发行为'),
    path: translate('file_tree_info_field_path', '路径'),
  },
  info: nodeInfoTexts(),
}));

/**
 * Derived from the defaults, so a key added there becomes part of this type and of the overrides
 * that a host may pass.
 */
export type FileTreeLabels = ReturnType<typeof defaultLabels>;

export const fileTreeLabels = (overrides?: LocaleCopyOverrides<FileTreeLabels>): FileTreeLabels =>
  mergeLocaleCopy(defaultLabels(), overrides);
