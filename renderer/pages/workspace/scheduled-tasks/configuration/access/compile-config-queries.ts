/*
 * Builds the react-query options for reading one configuration page and one runtime task, so
 * readers with the same scope and arguments share a cache entry. Both hand the query's abort
 * signal to the API, and both turn off retries and focus refetches, so a failed read surfaces at
 * once.
 */
import { queryOptions } from '@tanstack/react-query';
import type { CompileRuntimeTask } from '@workspace-ui/server/compile-records';
import type { TaskManagementScope } from '../../model/task-management-scope';
import { CompileQueryKeys } from '../../queries/query-keys';
import { preferFinishedTask } from '../../queries/runtime-task-cache';
import type { CompileConfigApi, ConfigPage } from './use-compile-config-api';

/** The cached reads of a configuration and of a runtime task. */
export const compileConfigQueries = (api: CompileConfigApi) => ({
  config: (scope: TaskManagementScope, compileName: string, page: ConfigPage = {}) =>
    queryOptions({
      queryKey: CompileQueryKeys.configDetail(scope, compileName, page),
      queryFn: ({ signal }) => api.getCompileConfigDetail(scope, compileName, page, { signal }),
      enabled: compileName !== '',
      retry: false,
      refetchOnWindowFocus: false,
    }),

  task: (scope: TaskManagementScope, taskId: string) =>
    queryOptions({
      queryKey: CompileQueryKeys.task(scope, taskId),
      queryFn: ({ signal }) => api.getCompileRuntimeTask(scope, taskId, { signal }),
      // The cached task and the fresh read both go through `preferFinishedTask`, so the cache
      // keeps its choice, which need not be the newest response. `cached` is undefined on the
      // first read.
      structuralSharing: (cached, read) =>
        preferFinishedTask(cached as CompileRuntimeTask | undefined, read as CompileRuntimeTask),
      retry: false,
      refetchOnWindowFocus: false,
    }),
});
