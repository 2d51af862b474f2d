/*
 * Derives the task scope and the workspace edition from a connection snapshot.
 */
import type { WorkspaceSnapshot } from '@shared/connections';
import type { TaskManagementScope, WorkspaceEdition } from '../model/task-management-scope';

export function taskScopeOf({ mode, baseUrl, selection }: WorkspaceSnapshot): TaskManagementScope {
  const { spaceId, libraryId, userId } = selection ?? {};
  if (mode === 'email') return { accountId: spaceId, resourceId: libraryId, userId };
  return {
    accountId: spaceId || 'default',
    resourceId: libraryId || baseUrl || 'default',
    userId: userId || 'default',
    server: baseUrl,
  };
}

export function workspaceEditionOf({ libraries, selection }: WorkspaceSnapshot): WorkspaceEdition {
  // An unknown library id falls back to the first library.
  const library = libraries.find(({ id }) => id === selection?.libraryId) ?? libraries[0];
  return library?.edition === 'personal' ? 'personal' : 'enterprise';
}
