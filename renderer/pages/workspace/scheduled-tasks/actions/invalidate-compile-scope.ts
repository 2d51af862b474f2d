import type { QueryClient } from '@tanstack/react-query';
import type { TaskManagementScope } from '../model/task-management-scope';
import { CompileQueryKeys } from '../queries/query-keys';

/** Reloads every compile read on screen. Each read reports its own failure. */
export function invalidateCompileScope(queries: QueryClient, scope: TaskManagementScope): void {
  void queries.invalidateQueries({ queryKey: CompileQueryKeys.scope(scope) });
}
