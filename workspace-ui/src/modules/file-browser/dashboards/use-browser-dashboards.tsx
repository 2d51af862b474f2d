import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { ExperienceDashboardSlots } from '@workspace-ui/components/experience-dashboard/experience-dashboard-props';
import { type LocaleCopyOverrides, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import type { ExperienceDataSource } from '@workspace-ui/server/experience-records';
import { COMPILE_TARGET_TAG } from '@workspace-ui/server/files';
import { isMarkdownFile, isMemoryUri } from '@workspace-ui/server/path-rules';
import { type ReactNode, useCallback, useState } from 'react';
import type { DashboardDescriptor } from '../model/dashboard-descriptor';
import { type DashboardTexts, fileBrowserDashboardTexts } from '../texts/dashboard-texts';
import { buildDashboardTab } from './build-dashboard-tab';
import { type DashboardSources, useDashboardDescriptors } from './use-dashboard-descriptors';
import { useWikiDashboardQuery } from './use-wiki-dashboard-query';

export interface BrowserDashboardOptions extends DashboardSources {
  locale?: UiLocale;
  onOpenUri(uri: string): unknown;
  experienceDataSource?: ExperienceDataSource;
  experienceDashboardSlots?: ExperienceDashboardSlots;
  renderDashboard?(descriptor: DashboardDescriptor): ReactNode;
  labels?: LocaleCopyOverrides<DashboardTexts> | null;
}

/** The dashboards of the browser: one descriptor for each row that has one, and the tab of the current URI. */
export function useBrowserDashboards(options: BrowserDashboardOptions) {
  const { dashboardHint, refreshGeneration, requestOptions, onOpenUri } = options;
  const currentUri = options.currentUri || undefined;
  const locale = useUiLocale(options.locale);
  const [openUri, selectDashboard] = useOpenDashboard(currentUri);
  const isCurrentOpen = currentUri !== undefined && openUri === currentUri;

  const [conflictRevision, setConflictRevision] = useState(0);
  const conflictGeneration = refreshGeneration + conflictRevision;
  const descriptors = useDashboardDescriptors(options, isCurrentOpen, conflictGeneration);
  const { current } = descriptors;
  const wikiUri = current?.kind === 'wiki' ? current.uri : undefined;
  const wikiQuery = useWikiDashboardQuery(wikiUri, conflictGeneration, requestOptions);

  const close = useCallback(() => selectDashboard(undefined), [selectDashboard]);
  const refreshConflicts = useCallback(() => setConflictRevision((revision) => revision + 1), []);
  const open = useStableCallback((uri: string) => {
    selectDashboard(uri);
    onOpenUri(uri);
  });
  const openContent = useStableCallback((uri: string) => {
    close();
    onOpenUri(uri);
  });
  const retry = useStableCallback(() => {
    descriptors.retryTargets();
    refreshConflicts();
  });
  const readHint = useStableCallback(async () => {
    if (currentUri && descriptors.isInWiki) return { uri: currentUri, tags: [COMPILE_TARGET_TAG] };
    // Without a hint the caller asks the server itself.
    return dashboardHint.hint.readPending()?.catch(() => undefined);
  });
  const mayBeWikiPage = currentUri !== undefined && isMarkdownFile(currentUri) && !isMemoryUri(currentUri);

  const tab =
    current &&
    buildDashboardTab({
      descriptor: current,
      text: mergeLocaleCopy(fileBrowserDashboardTexts(), options.labels),
      hostContent: options.renderDashboard?.(current),
      wiki: {
        uri: current.uri,
        isFile: dashboardHint.isFile,
        query: wikiQuery,
        onOpenUri: openContent,
        onOpenDashboard: open,
      },
      experience: {
        uri: current.uri,
        locale,
        dataSource: options.experienceDataSource,
        slots: options.experienceDashboardSlots,
        requestOptions,
        refreshGeneration,
        onOpenUri: openContent,
      },
    });

  return {
    dashboards: descriptors.dashboards,
    current,
    tab,
    isOpen: isCurrentOpen && current !== undefined,
    open,
    selectDashboard,
    close,
    refreshConflicts,
    error: descriptors.error,
    retry,
    previewOptions: { readDashboardHint: mayBeWikiPage ? readHint : undefined },
  };
}

/** A dashboard may be chosen before its URI becomes current. It closes when another URI does. */
function useOpenDashboard(currentUri: string | undefined): [string | undefined, (uri?: string) => void] {
  const [openUri, setOpenUri] = useState<string>();
  const [seenUri, setSeenUri] = useState(currentUri);
  if (seenUri !== currentUri) {
    setSeenUri(currentUri);
    if (openUri !== currentUri) setOpenUri(undefined);
  }
  return [openUri, setOpenUri];
}
