import type { CompilationListItem } from '@workspace-ui/server/compile-records';
import { compileRowKey } from '../list/compile-task-row';
import type { CompilationListPage } from '../model/compile-data-source';
import { isTeamCompileTask } from '../model/compile-task-type';
import type { TaskManagementScope } from '../model/task-management-scope';
import type { SelectedCompilation } from './use-compilation-selection';

/** The loaded compile tasks by row key. */
export type ListedCompilations = ReadonlyMap<string, CompilationListItem>;

/** A task that appears on two pages keeps its first position and takes its last values. */
export function listedCompilations(pages: readonly CompilationListPage[]): ListedCompilations {
  const items = pages.flatMap((page) => page.items);
  return new Map(items.map((item) => [compileRowKey(item.ownerUserId, item.name), item]));
}

/** Personal workspaces have no team tasks. */
export function isOfferedIn(scope: TaskManagementScope, name: string, skillUri = ''): boolean {
  return scope.workspaceEdition !== 'personal' || !isTeamCompileTask(name, skillUri);
}

export function visibleCompilations(
  listed: ListedCompilations,
  scope: TaskManagementScope,
): CompilationListItem[] {
  return [...listed.values()].filter((item) => isOfferedIn(scope, item.name, item.skillUri));
}

/** Finds the selection's list item. A name without a row key means a task of the current user. */
export function findSelectedItem(
  listed: ListedCompilations,
  { name, rowKey }: SelectedCompilation,
  scope: TaskManagementScope,
): CompilationListItem | undefined {
  if (rowKey) return listed.get(rowKey);
  return visibleCompilations(listed, scope).find(
    (item) => item.name === name && item.ownerUserId === scope.userId,
  );
}
