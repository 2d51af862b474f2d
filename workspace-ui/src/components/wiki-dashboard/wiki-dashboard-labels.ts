/*
 * Holds the texts of the wiki dashboard, each written as a `translate` call with a key and a
 * Chinese text. The calls sit in a callback that is handed to `memoCopy`, so that helper decides
 * when they are evaluated. The dashboard, its file view, its directory view and its empty list
 * each call `wikiDashboardLabels()` while rendering, instead of reading a result stored at module
 * level. Similar names differ in use: `pending` heads the count of unfixed conflicts, while
 * `pendingLabel` names the filter option that selects them.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/** Placeholders such as `{name}` stay in the texts until `fillPlaceholders` fills them. */
export const wikiDashboardLabels = memoCopy(() => ({
  dashboardTitle: translate('wiki_dashboard_dashboard_title', 'Wiki 看板'),
  renderError: translate('wiki_dashboard_render_errors_dashboard', 'Wiki 看板显示失败'),
  pendingLabel: translate('wiki_dashboard_pending_label', '待确认'),
  conflicts: translate('wiki_dashboard_conflicts', '全部冲突'),
  allConflictFiles: translate('wiki_dashboard_all_conflict_files', '全部冲突文件'),
  hasConflict: translate('wiki_dashboard_has_conflict', '有冲突'),
  conflictFiles: translate('wiki_dashboard_conflict_files', '冲突文件数'),
  pending: translate('wiki_dashboard_pending', '待确认冲突'),
  all: translate('wiki_dashboard_all', '全部'),
  conflictStatusFilter: translate('wiki_dashboard_conflict_status_filter', '冲突状态'),
  severity: translate('wiki_dashboard_severity', '严重程度'),
  high: translate('wiki_dashboard_high', '严重'),
  medium: translate('wiki_dashboard_medium', '中等'),
  low: translate('wiki_dashboard_low', '普通'),
  fixed: translate('wiki_dashboard_fixed', '已修复'),
  fact: translate('wiki_dashboard_fact', '事实冲突'),
  opinion: translate('wiki_dashboard_opinion', '观点冲突'),
  factDescription: translate(
    'wiki_dashboard_fact_description',
    '指的是对同一件事的事实说法不一致，可以通过记录或知情人核实出唯一答案。',
  ),
  opinionDescription: translate(
    'wiki_dashboard_opinion_description',
    '指的是对同一件事该怎么做、按什么标准或选哪个方案，大家意见不一，需要对应负责人来定。',
  ),
  humanConclusion: translate('wiki_dashboard_human_conclusion', '与人工结论冲突'),
  resolvedBy: translate('wiki_dashboard_resolved_by', '修复人'),
  repairBy: translate('wiki_dashboard_repair_by', '{name} 修复'),
  repairByDetail: translate('wiki_dashboard_repair_by_detail', '{name} 自动修复'),
  repairDetails: translate('wiki_dashboard_repair_details', '详细'),
  repairHistory: translate('wiki_dashboard_repair_history', '修复回溯'),
  repairSummary: translate('wiki_dashboard_repair_summary', '修复总结'),
  repairSummaryUnavailable: translate('wiki_dashboard_repair_summary_unavailable', '暂无修复方案'),
  reason: translate('wiki_dashboard_reason', '原因'),
  empty: translate('wiki_dashboard_empty', '暂无符合条件的冲突'),
  loading: translate('wiki_dashboard_loading', '加载中…'),
  failed: translate('wiki_dashboard_failed', '冲突加载失败'),
  retry: translate('wiki_dashboard_retry', '重试'),
  open: translate('wiki_dashboard_open', '打开文件'),
  editConflict: translate('wiki_dashboard_edit_conflict', '人工修改：{title}'),
  solution: translate('wiki_dashboard_solution', '修复方案'),
  occurred: translate('wiki_dashboard_occurred', '检测时间'),
  fixedAt: translate('wiki_dashboard_fixed_at', '修复时间'),
  evidence: translate('wiki_dashboard_evidence', '修复依据'),
  limited: translate('wiki_dashboard_limited', '最多展示 100 个存在待确认冲突的文件'),
  repairFile: translate('file_browser_wiki_repair_file', '修复：{name}'),
}));

/**
 * Derived from the object above, so a label that is added there appears here without a second list
 * to maintain. A label that is removed or renamed becomes a compile error wherever it is still
 * read through this type.
 */
export type WikiDashboardLabels = ReturnType<typeof wikiDashboardLabels>;
