/*
 * Merges the host's wording into the browser's translated texts and derives from them the groups
 * that the preview, the summaries and the workflows need. Most texts follow a simple rule, the
 * host's wording or else the translation. A few have several fallbacks and therefore read `labels`
 * directly, because the merged `text` no longer shows whether the host gave a wording.
 */
import type { ActionBarLabels } from '@workspace-ui/components/file-browser-action-bar/action-bar-labels';
import type { PreviewLabels } from '@workspace-ui/components/file-preview/model/preview-texts';
import type { FileTreeLabels } from '@workspace-ui/components/file-tree/file-tree-labels';
import { type LocaleCopyOverrides, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import { fileBrowserTexts } from './browser-texts';
import type { DashboardTexts } from './dashboard-texts';
import { fileBrowserWorkflowTexts, type WorkflowTexts } from './workflow-texts';

/** A host's own wording, text by text. */
export interface FileBrowserLabels extends LocaleCopyOverrides<ReturnType<typeof fileBrowserTexts>> {
  workflows?: LocaleCopyOverrides<WorkflowTexts>;
  tree?: LocaleCopyOverrides<FileTreeLabels>;
  preview?: PreviewLabels;
  dashboard?: LocaleCopyOverrides<DashboardTexts>;
  actionBar?: LocaleCopyOverrides<ActionBarLabels>;
}

/**
 * Follows the merge function's result, so a text added there is part of the type without further
 * work.
 */
export type BrowserTexts = ReturnType<typeof mergeBrowserLabels>;

export type SummaryLabels = BrowserTexts['summary'];

/** Returns all texts of the browser in the current language, with the host's wording where it has one. */
export function mergeBrowserLabels(labels: FileBrowserLabels = {}, stacked = false) {
  const text = mergeLocaleCopy(fileBrowserTexts(), labels);
  // One wording for both empty levels. A host's text for a single level goes before it, and the
  // translation comes last.
  const emptySummary = labels.summaryEmpty ?? labels.preview?.fileEmpty;
  const { loading, copyPath, previewMode, sourceMode, viewSwitch } = text;
  // The merged browser texts are only the base here; wording that the host gives for the preview
  // itself is spread last and wins.
  const previewLabels: PreviewLabels = {
    loading,
    copyPath,
    previewMode,
    sourceMode,
    viewSwitch,
    ...labels.preview,
  };
  // When stacked, the default points to the file list above instead of to the left, but a host's
  // own `empty` text serves both layouts.
  return {
    ...text,
    empty: stacked
      ? (labels.empty ?? translate('file_browser_stacked_empty', '从上方选中一个文件预览'))
      : text.empty,
    // A host's text has no place for the mode, so it is appended: "Switch" and "Find" give "Switch
    // (Find)".
    searchCurrentModeLabel: (mode: string) =>
      labels.searchSwitchMode
        ? `${labels.searchSwitchMode} (${mode})`
        : translate('file_browser_search_current_mode', '搜索模式：{mode}', { mode }),
    vectorSummaryHints: {
      find: labels.searchModeHints?.find ?? text.searchVectorMode,
      search: labels.searchModeHints?.search ?? text.searchVectorMode,
    },
    workflow: mergeLocaleCopy(fileBrowserWorkflowTexts(), labels.workflows),
    tree: labels.tree,
    previewLabels,
    summary: {
      l0: text.l0Summary,
      l1: text.l1Overview,
      failure: text.summaryFailed,
      l0Empty:
        labels.emptyL0Summary ?? emptySummary ?? translate('file_browser_empty_summaries_l0', '暂无 L0 摘要'),
      l1Empty:
        labels.emptyL1Overview ??
        emptySummary ??
        translate('file_browser_empty_summaries_l1', '暂无 L1 概览'),
    },
  };
}
