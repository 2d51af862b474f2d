import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { AclLevel, AclReport } from '@workspace-ui/server/acl-report';
import type { PrincipalPage } from '@workspace-ui/server/permissions';

export type PrincipalType = 'user' | 'group';

export interface ClientContext {
  client: KxClient;
  requestOptions: RequestOptions;
}

export interface PrincipalListRequest {
  type: PrincipalType;
  keyword: string;
  /** Counts from 1. */
  page: number;
}

/** A host's settings for access control. */
export interface AclOptions {
  /** Replaces the built-in lookup of the user's level. */
  resolvePermission?(
    uri: string,
    context: ClientContext,
  ): AclLevel | undefined | Promise<AclLevel | undefined>;
  /** The dialog shows the grants but refuses every change. */
  readOnly?: boolean;
  administratorUserId?: string;
  /** The types that may be added. Both by default. */
  supportedPrincipalTypes?: readonly PrincipalType[];
  /** Replaces the built-in listing of users and groups. */
  listPrincipals?(request: PrincipalListRequest, context: ClientContext): Promise<PrincipalPage>;
  /** Called after every successful save. */
  onChange?(report: AclReport): void;
  /** Returns true for a wiki whose dashboard only writers may see. */
  wikiDashboardRequiresWrite?(uri: string): boolean;
}
