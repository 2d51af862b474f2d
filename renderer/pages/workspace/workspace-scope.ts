import type { WorkspaceSnapshot } from '@shared/connections';

/** Identifies whose data the workspace shows. When it changes, the workspace is mounted afresh. */
export const scopeKeyOf = ({ mode, baseUrl, selection }: WorkspaceSnapshot): string =>
  JSON.stringify([mode, baseUrl, selection?.libraryId, selection?.spaceId, selection?.userId]);
