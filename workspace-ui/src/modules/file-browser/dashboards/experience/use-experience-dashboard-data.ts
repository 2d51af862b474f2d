import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { LoadState } from '@workspace-ui/components/dashboard-state/dashboard-state';
import type {
  ExperienceDashboardData,
  ExperienceTab,
} from '@workspace-ui/components/experience-dashboard/experience-dashboard-props';
import { useKeptWhileReloading } from '@workspace-ui/context/use-kept-while-reloading';
import {
  type RequestLoader,
  type RequestState,
  useRequestState,
} from '@workspace-ui/context/use-request-state';
import {
  EXPERIENCE_PAGE_SIZE,
  type ExperienceDataSource,
  type ExperiencePage,
  type ExperienceRow,
} from '@workspace-ui/server/experience-records';
import {
  experienceDateWindow,
  fetchExperienceOutcomes,
  listExperienceFiles,
  listExperienceLinks,
} from '@workspace-ui/server/experiences';
import { normalizeTimestamp } from '@workspace-ui/server/normalize-timestamp';
import { useCallback } from 'react';
import { useExperienceTrajectories } from './use-experience-trajectories';

export interface ExperienceSources {
  uri: string;
  dataSource?: ExperienceDataSource;
  requestOptions?: RequestOptions;
  refreshGeneration?: number;
}

interface ExperienceView {
  /** "list" for a directory, else the tab of a file. */
  shows: ExperienceTab | 'list';
  page: number;
  days: number;
}

/** Loads what the visible part of the dashboard needs, from the host's data source or else from the server. */
export function useExperienceDashboardData(
  sources: ExperienceSources,
  { shows, page, days }: ExperienceView,
) {
  const { uri, dataSource: host = {}, requestOptions, refreshGeneration: generation } = sources;
  const offset = page * EXPERIENCE_PAGE_SIZE;
  const { list: hostList, outcomes: hostOutcomes, effect: hostEffect, tests: hostTests } = host;
  const { sourceGroups: hostGroups, sources: hostSources } = host;

  const loadList = useCallback(
    async (client: KxClient, options: RequestOptions) =>
      (await hostList?.({ uri, signal: options.signal, offset, limit: EXPERIENCE_PAGE_SIZE })) ??
      listFromFiles(client, uri, page, options),
    [uri, page, offset, hostList],
  );
  const loadOutcomes = useCallback(
    (client: KxClient, options: RequestOptions) => {
      const dates = experienceDateWindow(days);
      return (
        hostOutcomes?.({ uri, signal: options.signal, ...dates }) ??
        fetchExperienceOutcomes(client, uri, dates, options)
      );
    },
    [uri, days, hostOutcomes],
  );
  const loadEffect = useCallback(
    async (_: KxClient, { signal }: RequestOptions) =>
      hostEffect?.({ uri, signal, ...experienceDateWindow(days) }),
    [uri, days, hostEffect],
  );
  const loadSources = useCallback(
    async (
      client: KxClient,
      options: RequestOptions,
    ): Promise<Pick<ExperienceDashboardData, 'sources' | 'sourceGroups'>> => {
      const subject = { uri, signal: options.signal };
      if (hostGroups) return { sourceGroups: await hostGroups(subject) };
      return { sources: await (hostSources?.(subject) ?? listExperienceLinks(client, uri, options)) };
    },
    [uri, hostGroups, hostSources],
  );
  const loadTests = useCallback(
    async (_: KxClient, { signal }: RequestOptions) =>
      hostTests?.({ uri, signal, offset, limit: EXPERIENCE_PAGE_SIZE }),
    [uri, offset, hostTests],
  );

  const isImpact = shows === 'impact';
  const list = useSection(loadList, sources, shows === 'list', hostList, (loaded) => loaded.items);
  const outcomes = useSection(loadOutcomes, sources, isImpact, hostOutcomes, (loaded) => loaded);
  const effect = useSection(loadEffect, sources, isImpact && Boolean(hostEffect), hostEffect, (loaded) =>
    Object.keys(loaded ?? {}),
  );
  const origins = useSection(
    loadSources,
    sources,
    shows === 'source',
    hostGroups ?? hostSources,
    (loaded) => loaded.sourceGroups ?? loaded.sources,
  );
  const tests = useSection(loadTests, sources, shows === 'test', hostTests, (loaded) => loaded?.items);
  const trajectories = useExperienceTrajectories({
    uri,
    days,
    enabled: isImpact,
    hostLoader: host.trajectories,
    requestOptions,
    generation,
  });

  const data: ExperienceDashboardData = {
    ...origins.data,
    experiences: list.data?.items,
    total: (shows === 'list' ? list : tests).data?.total,
    effect: effect.data,
    outcomes: outcomes.data,
    trajectories: trajectories.items,
    trajectoryTotal: trajectories.total,
    testMaterials: hostTests && (tests.data?.items ?? []),
  };
  return {
    data,
    hasMore: shows === 'list' ? list.data?.hasMore : trajectories.hasMore,
    loadingMore: trajectories.loadingMore,
    loadMore: trajectories.loadMore,
    states: {
      list: loadStateOf(list),
      effect: loadStateOf(effect),
      outcomes: loadStateOf(outcomes),
      trajectories: loadStateOf(trajectories),
      sources: loadStateOf(origins),
      tests: loadStateOf(tests),
    },
  };
}

export const loadStateOf = ({
  loading,
  error,
  retry,
}: Pick<RequestState<unknown>, 'loading' | 'error' | 'retry'>): LoadState => ({
  loading,
  error,
  onRetry: retry,
});

function useSection<T>(
  loader: RequestLoader<T>,
  { requestOptions, refreshGeneration }: ExperienceSources,
  enabled: boolean,
  hostLoader: unknown,
  itemsOf: (data: T) => readonly unknown[] | undefined,
): RequestState<T> {
  const query = useRequestState(loader, {
    requestOptions,
    enabled,
    generation: refreshGeneration,
    operation: 'file_browser_experience_dashboard_load',
    opaqueHost: hostLoader !== undefined,
    isEmpty: (data) => !itemsOf(data)?.length,
  });
  return useKeptWhileReloading(query, loader);
}

async function listFromFiles(
  client: KxClient,
  uri: string,
  page: number,
  options: RequestOptions,
): Promise<ExperiencePage<ExperienceRow>> {
  const { items, hasMore } = await listExperienceFiles(client, uri, page, options);
  return {
    items: items.map((entry) => ({ uri: entry.uri, modTime: normalizeTimestamp(entry.modTime) })),
    hasMore,
  };
}
