/*
 * Gathers the dashboard wording behind one exported function, so callers call it to get the texts.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

export const fileBrowserDashboardTexts = memoCopy(() => ({
  experienceTitle: translate('file_browser_dashboard_experience_title', '经验看板'),
  wikiTitle: translate('file_browser_dashboard_wiki_title', '看板'),
  openExperience: translate('file_browser_dashboard_open_experience', '打开经验看板'),
  openWiki: translate('file_browser_dashboard_open_wiki', '打开 Wiki 看板'),
  wikiConflicts: translate('file_browser_dashboard_wiki_conflicts', '查看 Wiki 待确认冲突'),
  wikiConflictCount: (count: number) =>
    translate('file_browser_dashboard_wiki_conflict_count', '{count} 条待解决冲突', { count }),
  // Caps only the displayed number: 99 stays 99 and 100 becomes '99+'. The exact count is passed
  // too, though the Chinese text uses only displayCount.
  wikiConflictFileCount: (count: number) =>
    translate('file_browser_dashboard_wiki_conflict_file_count', '{displayCount} 个存在待解决冲突的文件', {
      displayCount: count > 99 ? '99+' : count,
      count,
    }),
  failed: translate('file_browser_dashboard_failed', '看板信息加载失败'),
}));

/**
 * Derived from the builder, so it follows each entry added above.
 */
export type DashboardTexts = ReturnType<typeof fileBrowserDashboardTexts>;
