import { useObservable } from '@ui-base/state/use-observable';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { refreshListings } from '@workspace-ui/client/scoped/scoped-client';
import { useRequestSignal } from '@workspace-ui/context/provider-context';
import { useClientOrDefault } from '@workspace-ui/context/use-client';
import { rawClientOf } from '@workspace-ui/monitoring/instrument-client';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import { useCallback, useEffect, useMemo } from 'react';
import { useConsoleContext, useTaskTracker } from './console-context';
import type { TaskOrigin, TaskService, TaskSnapshot } from './task-model';
import { createTaskService } from './task-service';
import { type TrackedTask, type TrackingOptions, taskKey } from './task-tracker';

export interface TaskTracking {
  requestOptions?: RequestOptions;
  /** Changing the scope key starts with a fresh set of tasks. */
  scopeKey?: string;
  taskService?: TaskService;
  /** The default origin of tasks tracked here. */
  origin?: TaskOrigin;
}

/**
 * Tracks tasks while the component is mounted, or until its signal aborts. The end of a task refreshes the
 * directory listings, since only then have its files changed.
 */
export function useTaskTracking({
  requestOptions: { baseURL, apiKey, accountId, userId, resourceId, signal: ownSignal } = {},
  scopeKey,
  taskService,
  origin,
}: TaskTracking = {}) {
  const context = useConsoleContext();
  const tracker = useTaskTracker(context?.tracker);
  const client = useClientOrDefault();
  const frame = useMonitoringFrame();
  const providerSignal = useRequestSignal();
  const signal = ownSignal ?? providerSignal;
  const service = taskService ?? context?.service;

  const source = useMemo(() => {
    const options = { baseURL, apiKey, accountId, userId, resourceId, signal };
    const identity = [rawClientOf(client), ...Object.values(options), scopeKey, service, frame];
    return tracker.source(identity, service ?? createTaskService(client, options), {
      monitoring: frame,
      onTaskEnd: (task) => void refreshListings(client, options, urisChangedByTask(task)),
    });
  }, [tracker, client, baseURL, apiKey, accountId, userId, resourceId, signal, scopeKey, service, frame]);

  useEffect(() => {
    const release = tracker.retain(source);
    if (signal?.aborted) release();
    signal?.addEventListener('abort', release);
    return () => {
      signal?.removeEventListener('abort', release);
      release();
    };
  }, [tracker, source, signal]);

  const track = useCallback(
    (task: TrackedTask, options?: TrackingOptions): string =>
      signal?.aborted ? taskKey(source, task.id) : tracker.track(task, source, { origin, ...options }),
    [tracker, source, signal, origin],
  );

  return { tracker, source, tasks: useObservable(tracker), track };
}

/** The other kinds also write elsewhere than to the URI that they name. */
const urisChangedByTask = ({ kind, uri }: TaskSnapshot) =>
  uri && kind !== 'memory' && kind !== 'compile' ? [uri] : [];
