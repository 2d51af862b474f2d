import type { ReactNode } from 'react';

/** The user's permissions for the open node. Without access control, everything is allowed. */
export interface ResourcePermissions {
  /** Looks up whether the user may write into any URI. Rejects when the lookup fails. */
  checkWrite(uri: string, signal: AbortSignal): Promise<boolean>;
  /** The level of the open node is still being looked up. */
  pending: boolean;
  hasConfirmedWrite: boolean;
  canEdit: boolean;
  canDelete: boolean;
  /** The permission tag or the lookup error, for the preview header. */
  titleExtra: ReactNode;
  /** The toasts and the dialog. The browser root renders it once. */
  drawer: ReactNode;
}
