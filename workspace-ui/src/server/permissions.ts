import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { type AclEntry, type AclReport, parseAclReport } from './acl-report';
import { get } from './requests';

export interface PrincipalPage {
  /** `user:<id>` or `group:<id>`. */
  principals: string[];
  hasMore: boolean;
}

const USERS_PAGE_SIZE = 20;

/** Whether a node's `access` lets the user write. Servers leave it out where they control none. */
export const mayWrite = (access: unknown): boolean => !access || access === 'write' || access === 'manage';

/** Only a node's managers may read its grants. Others fail with status 403. */
export async function readAcl(client: KxClient, uri: string, options?: RequestOptions): Promise<AclReport> {
  return parseAclReport(await get(client, ApiPaths.acl, { uri }, options), uri);
}

/** Replaces a node's mode and its direct entries. */
export async function writeAcl(
  client: KxClient,
  uri: string,
  { mode, entries }: { mode: 'inherit' | 'restricted'; entries: readonly AclEntry[] },
  options?: RequestOptions,
): Promise<AclReport> {
  const body = { uri, acl_mode: mode, entries };
  return parseAclReport(await client.request({ method: 'PUT', path: ApiPaths.acl, body, options }), uri);
}

/** Returns a page of an account's users. Pages count from 1. */
export async function listAccountUsers(
  client: KxClient,
  accountId: string,
  { keyword, page }: { keyword: string; page: number },
  options?: RequestOptions,
): Promise<PrincipalPage> {
  const query = {
    query: keyword,
    page,
    limit: USERS_PAGE_SIZE,
    include_summary: true,
    include_credentials: false,
  };
  const answer = await get(client, ApiPathBuilders.accountUsers(accountId), query, options);
  const { users, total } = recordOrEmpty(answer);
  return { principals: principalsOf(users, 'user'), hasMore: page * USERS_PAGE_SIZE < Number(total) };
}

export async function listAccountGroups(
  client: KxClient,
  accountId: string,
  options?: RequestOptions,
): Promise<string[]> {
  return principalsOf(await get(client, ApiPathBuilders.accountGroups(accountId), {}, options), 'group');
}

function principalsOf(list: unknown, type: 'user' | 'group'): string[] {
  if (!Array.isArray(list)) throw new TypeError('Invalid principal listing');
  return list
    .filter(isPlainObject)
    .map((item) => item[`${type}_id`])
    .filter((id) => typeof id === 'string')
    .map((id) => `${type}:${id}`);
}
