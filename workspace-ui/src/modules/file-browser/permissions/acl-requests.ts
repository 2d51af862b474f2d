import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import { type IdentityValue, resolveIdentity } from '@workspace-ui/client/identity';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { readStat } from '@workspace-ui/server/files';
import type { ClientContext, PrincipalListRequest, PrincipalPage } from './acl-options';
import { type AclLevel, type AclReport, isAclLevel, parseAclReport } from './acl-report';
import type { AclChange } from './plan-acl-change';

const USERS_PAGE_SIZE = 20;

export const isForbidden = (error: unknown): boolean => isKxClientError(error) && error.statusCode === 403;

export async function loadAcl(
  uri: string,
  { client, requestOptions: options }: ClientContext,
): Promise<AclReport> {
  return parseAclReport(
    await client.request({ method: 'GET', path: ApiPaths.acl, query: { uri }, options }),
    uri,
  );
}

export async function saveAcl(
  uri: string,
  { mode, entries }: AclChange,
  context: ClientContext,
): Promise<AclReport> {
  const { client, requestOptions: options } = context;
  const body = { uri, acl_mode: mode, entries };
  return parseAclReport(await client.request({ method: 'PUT', path: ApiPaths.acl, body, options }), uri);
}

/** Returns the user's level on a node, or nothing when the user has no permission. */
export async function loadResourcePermission(
  uri: string,
  context: ClientContext,
): Promise<AclLevel | undefined> {
  const { client, requestOptions: options } = context;
  const { access } = await readStat(client, uri, options);
  if (isAclLevel(access)) return access;
  if (access === 'denied' || access === 'container') return undefined;
  if (access !== undefined) throw new TypeError('Unknown resource permission');
  // Older servers don't report the access, but only a manager may read the list.
  try {
    await loadAcl(uri, context);
    return 'manage';
  } catch (error) {
    if (isForbidden(error)) return undefined;
    throw error;
  }
}

/** Lists users page by page. Groups come all at once and unfiltered. */
export async function listAccountPrincipals(
  { type, keyword, page }: PrincipalListRequest,
  { client, requestOptions: options }: ClientContext,
  account: IdentityValue | undefined,
): Promise<PrincipalPage> {
  const accountId = (await resolveIdentity({ accountId: account })).accountId?.trim();
  if (!accountId) throw new TypeError('Principal listing requires an account ID');
  if (type === 'group') {
    const groups = await client.request({
      method: 'GET',
      path: ApiPathBuilders.accountGroups(accountId),
      options,
    });
    return { principals: principalsOf(groups, 'group'), hasMore: false };
  }
  const query = {
    query: keyword,
    page,
    limit: USERS_PAGE_SIZE,
    include_summary: true,
    include_credentials: false,
  };
  const path = ApiPathBuilders.accountUsers(accountId);
  const { users, total } = recordOrEmpty(await client.request({ method: 'GET', path, query, options }));
  return { principals: principalsOf(users, 'user'), hasMore: page * USERS_PAGE_SIZE < Number(total) };
}

function principalsOf(list: unknown, type: PrincipalListRequest['type']): string[] {
  if (!Array.isArray(list)) throw new TypeError('Invalid principal listing');
  return list
    .filter(isPlainObject)
    .map((item) => item[`${type}_id`])
    .filter((id) => typeof id === 'string')
    .map((id) => `${type}:${id}`);
}
