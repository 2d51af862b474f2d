import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { isTerminalTaskStatus } from '@workspace-ui/tasks/task-model';
import { useTaskTracking } from '@workspace-ui/tasks/use-task-tracking';
import { useEffect, useEffectEvent, useMemo } from 'react';

/** Returns a function that follows the index task of a wiki save. `onIndexed` is called when one completes. */
export function useWikiSaveIndexing(rootUri: string, requestOptions: RequestOptions, onIndexed: () => void) {
  const { source, tasks, track } = useTaskTracking({
    requestOptions,
    scopeKey: rootUri,
    origin: 'wiki-save-index',
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another source has other tasks
  const followed = useMemo(() => new Set<string>(), [source]);
  const announce = useEffectEvent(onIndexed);

  useEffect(() => {
    const ended = tasks.filter(({ key, status }) => followed.has(key) && isTerminalTaskStatus(status));
    for (const { key } of ended) followed.delete(key);
    if (ended.some(({ status }) => status === 'completed')) announce();
  }, [tasks, followed]);

  return useStableCallback((id: string, uri: string) => void followed.add(track({ id, uri })));
}
