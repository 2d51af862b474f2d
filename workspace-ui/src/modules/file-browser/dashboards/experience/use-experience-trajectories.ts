import { toError } from '@shared/thrown-values';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import { useClient } from '@workspace-ui/context/use-client';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { startMonitoredOperation } from '@workspace-ui/monitoring/monitored-operation';
import {
  EXPERIENCE_PAGE_SIZE,
  type ExperienceDataSource,
  type ExperiencePage,
  type Trajectory,
  trajectoryKey,
} from '@workspace-ui/server/experience-records';
import { experienceDateWindow, fetchExperienceTrajectories } from '@workspace-ui/server/experiences';
import { useEffect, useMemo, useState } from 'react';

interface PagerOptions {
  uri: string;
  days: number;
  enabled: boolean;
  hostLoader?: ExperienceDataSource['trajectories'];
  requestOptions?: RequestOptions;
  generation?: number;
}

interface PagerState {
  source: object;
  pages: ExperiencePage<Trajectory>[];
  /** The page after the held ones is being loaded. */
  isFetching: boolean;
  error?: Error;
}

/** The trajectories into which an experience was injected, page by page. A failed page keeps the earlier ones. */
export function useExperienceTrajectories({
  uri,
  days,
  enabled,
  hostLoader,
  requestOptions,
  generation,
}: PagerOptions) {
  const client = useClient('local');
  const options = useRequestOptions(requestOptions);
  const source = useMemo(
    () => ({ client, options, uri, days, enabled, hostLoader, generation }),
    [client, options, uri, days, enabled, hostLoader, generation],
  );
  const initial = useMemo<PagerState>(() => ({ source, pages: [], isFetching: source.enabled }), [source]);
  const [stored, setState] = useState(initial);
  const state = stored.source === source ? stored : initial;
  const { pages, isFetching, error } = state;

  useEffect(() => {
    if (!isFetching) return;
    const controller = new AbortController();
    const request = withSignal(source.options, controller.signal);
    loadPage(source, pages.length, request).then(
      (page) => request.signal.aborted || setState({ source, pages: [...pages, page], isFetching: false }),
      (failure) =>
        request.signal.aborted || setState({ source, pages, isFetching: false, error: toError(failure) }),
    );
    return () => controller.abort();
  }, [source, pages, isFetching]);

  // A new trajectory moves the others, so one may come again on the next page.
  const items = useMemo(() => withoutRepeats(pages.flatMap((page) => page.items)), [pages]);
  const last = pages.at(-1);
  const hasMore = last?.hasMore === true && last.items.length > 0;
  const fetchNext = () => setState({ source, pages, isFetching: true });
  return {
    items,
    total: last?.total,
    hasMore,
    loading: isFetching && !last,
    loadingMore: isFetching && last !== undefined,
    error,
    loadMore: () => hasMore && fetchNext(),
    retry: fetchNext,
  };
}

/** One trajectory may have used the experience several times, so only an entry of the same time is a repeat. */
function withoutRepeats(items: readonly Trajectory[]): Trajectory[] {
  const keys = new Set<string>();
  return items.filter((item) => {
    const key = trajectoryKey(item);
    return !keys.has(key) && keys.add(key);
  });
}

async function loadPage(
  { client, uri, days, hostLoader }: PagerOptions & { client?: KxClient },
  pageNumber: number,
  options: RequestOptions,
): Promise<ExperiencePage<Trajectory>> {
  if (!client) throw new Error('QuorindaleProvider is required');
  const { signal } = options;
  const position = { offset: pageNumber * EXPERIENCE_PAGE_SIZE, ...experienceDateWindow(days) };
  const operation = startMonitoredOperation(client, 'file_browser_experience_trajectory_load', signal);
  if (hostLoader) operation?.span.gap('opaque-host-service');
  try {
    const page = hostLoader
      ? await hostLoader({ uri, signal, limit: EXPERIENCE_PAGE_SIZE, ...position })
      : await fetchExperienceTrajectories(operation?.client(client) ?? client, uri, position, options);
    operation?.ready({ itemCount: page.items.length });
    return page;
  } catch (error) {
    operation?.fail(error, 'protocol', signal);
    throw error;
  }
}
