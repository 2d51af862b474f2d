export type WorkspaceEdition = 'personal' | 'enterprise';

/** Whose tasks are shown. Every query key holds the scope, so two scopes never share cached data. */
export interface TaskManagementScope {
  /** The space. */
  accountId?: string;
  /** The library. */
  resourceId?: string;
  userId?: string;
  /** Only for API-key connections. */
  server?: string;
  projectName?: string;
  workspaceEdition?: WorkspaceEdition;
  /** Set while the details of another user's task are read. */
  taskOwnerUserId?: string;
}
