import { productSettings } from '@config/product.config';
import {
  type CloudWatchChange,
  type CloudWatchItem,
  type MemberLibrary,
  type MemberSpace,
  type ScopeSelection,
  scopeSelectionOf,
} from '@shared/connections';
import { forEachConcurrently } from '@shared/for-each-concurrently';
import { booleanField, type Fields, fieldsOf, numberField, textField } from '@shared/untyped-input';
import { readHostedResult } from './hosted-result';
import type { WorkbenchSessionClient } from './workbench-session-client';

/** Sends an action as one account. Throws with the service's message on failure. */
export type MemberCall = (action: string, payload: object) => Promise<Fields>;

export interface MemberRequestOptions {
  partition: string;
  /** Resolves to true if the account is signed in again. */
  recoverSession(): Promise<boolean>;
  onSessionInvalid(): Promise<void>;
}

/** The service's own refusal, as opposed to a failure that may pass. */
export class MemberRefusal extends Error {}

const PAGE_SIZE = 200;
const LISTS_AT_ONCE = 8;
const DEFAULT_USERS = [{ id: 'default', name: 'default' }];
const DEFAULT_SPACE: MemberSpace = { id: 'default', name: 'default', users: DEFAULT_USERS };

/** Retries a call once, after refreshing the token or signing in again. */
export async function postMember(
  client: WorkbenchSessionClient,
  action: string,
  payload: object,
  options: MemberRequestOptions,
  isRepeat = false,
): Promise<Fields> {
  const { partition, recoverSession, onSessionInvalid } = options;
  const url = `${client.memberApiBase}/${action}`;
  const response = await readHostedResult(await client.postAction(partition, url, payload));
  const { ok, code, status, message, result } = response;
  if (ok) return result;

  let isRepaired = false;
  let isSignedOut = code === 'SessionInvalid' || status === 401;
  if (code === 'CsrfInvalid') {
    client.deleteCsrf(partition);
    const check = isRepeat ? null : await client.fetchEmailSession(partition);
    isRepaired = check?.info.authenticated === true;
    isSignedOut = check?.fetched === true && !isRepaired;
  }
  if (isSignedOut) {
    isRepaired = !isRepeat && (await recoverSession());
    if (!isRepaired) await onSessionInvalid();
  }
  if (isRepaired) return postMember(client, action, payload, options, true);
  const text = message ?? `Member API ${action} failed (${status})`;
  throw status < 500 && status !== 429 && code ? new MemberRefusal(text) : new Error(text);
}

/**
 * Fetches all libraries with their spaces and users. Where the account may not list spaces or users, there is one
 * default entry. Throws if anything else fails, so that a passing failure never looks like the default space.
 */
export async function fetchMemberLibrariesTree(
  call: MemberCall,
): Promise<{ libraries: MemberLibrary[]; defaultSelection: ScopeSelection | null }> {
  const { Collections } = await call('ListQuorindaleCollections', { Limit: PAGE_SIZE, Page: 1 });
  const libraries = records(Collections).flatMap((collection) => readLibrary(collection) ?? []);
  let preferredSpaceId = '';
  const ofTeams = libraries.filter(({ edition }) => edition === 'enterprise');
  await forEachConcurrently(ofTeams, LISTS_AT_ONCE, async (library) => {
    const { spaces, preferredId } = await fetchSpaces(call, library.id);
    if (spaces.length) library.spaces = spaces;
    if (library === libraries[0]) preferredSpaceId = preferredId;
  });
  // A step of its own, so that one library with many spaces is read as fast as many libraries.
  const withoutUsers = ofTeams.flatMap(({ id, spaces }) =>
    spaces.filter(({ users }) => users.length === 0).map((space) => ({ libraryId: id, space })),
  );
  await forEachConcurrently(withoutUsers, LISTS_AT_ONCE, async ({ libraryId, space }) => {
    space.users = await fetchUsers(call, libraryId, space.id);
  });
  return { libraries, defaultSelection: defaultSelection(libraries[0], preferredSpaceId) };
}

export async function fetchCollectionUserApiKey(
  call: MemberCall,
  selection: ScopeSelection,
): Promise<string | null> {
  const result = await call('GetQuorindaleCollectionUserAccess', buildScopePayload(selection));
  return textField(result, 'ApiKey')?.trim() || null;
}

export async function listMemberCloudWatches(
  call: MemberCall,
  selection: ScopeSelection | null,
): Promise<{ ok: boolean; items: CloudWatchItem[]; error?: string }> {
  try {
    const payload = { ...buildScopePayload(selection), ActiveOnly: false };
    const { WatchList } = await call('ListQuorindaleWatches', payload);
    return { ok: true, items: records(WatchList).flatMap((watch) => readWatch(watch) ?? []) };
  } catch (error) {
    return { ok: false, items: [], error: (error as Error).message };
  }
}

export async function changeMemberCloudWatch(
  call: MemberCall,
  selection: ScopeSelection | null,
  { type, id, active, interval }: CloudWatchChange,
): Promise<{ ok: boolean; error?: string }> {
  const payload = { ...buildScopePayload(selection), TaskID: id };
  try {
    if (type === 'trigger') await call('TriggerQuorindaleWatch', payload);
    else if (type === 'delete') await call('DeleteQuorindaleWatch', payload);
    else await call('UpdateQuorindaleWatch', { ...payload, IsActive: active, WatchInterval: interval });
    return { ok: true };
  } catch (error) {
    return { ok: false, error: (error as Error).message };
  }
}

/** Returns the URL of the web console's page for importing from another product. */
export function buildCloudConnectorUrl(mode: string, selection: ScopeSelection | null): string {
  const url = new URL(productSettings(process.env).webConsoleUrl);
  url.searchParams.set('resource-import', mode);
  if (selection) {
    url.searchParams.set('ResourceID', selection.libraryId);
    url.searchParams.set('QuorindaleAccountID', selection.spaceId);
    url.searchParams.set('UserID', selection.userId);
  }
  return url.href;
}

function buildScopePayload(selection: ScopeSelection | null) {
  if (!selection) return {};
  const { spaceId, libraryId, userId } = selection;
  return { QuorindaleAccountID: spaceId, ResourceID: libraryId, UserID: userId };
}

function readLibrary(collection: Fields): MemberLibrary | null {
  const id = textField(collection, 'ResourceID')?.trim();
  if (!id) return null;
  const isPersonal = collection.Version === 'developer' || collection.Edition === 'personal';
  return {
    edition: isPersonal ? 'personal' : 'enterprise',
    id,
    name: displayName(collection, 'CollectionName', id),
    spaces: [DEFAULT_SPACE],
  };
}

/** Returns the spaces without their users. */
async function fetchSpaces(
  call: MemberCall,
  libraryId: string,
): Promise<{ spaces: MemberSpace[]; preferredId: string }> {
  const request = { Limit: PAGE_SIZE, Page: 1, ResourceID: libraryId };
  const list = await call('ListQuorindaleAccounts', request).catch(nothingIfRefused);
  const accounts = records(list.AccountList ?? list.Accounts);
  const preferred = accounts.find((account) => account.IsDefault === true);
  return {
    spaces: accounts.map((account) => {
      const id = spaceIdOf(account);
      return { id, name: displayName(account, 'AccountName', id), users: [] };
    }),
    preferredId: preferred ? spaceIdOf(preferred) : '',
  };
}

async function fetchUsers(
  call: MemberCall,
  libraryId: string,
  spaceId: string,
): Promise<MemberSpace['users']> {
  const list = await call('ListQuorindaleCollectionUser', {
    IncludeGroups: false,
    IncludeMemoryPolicy: false,
    Limit: PAGE_SIZE,
    QuorindaleAccountID: spaceId,
    Page: 1,
    ResourceID: libraryId,
  }).catch(nothingIfRefused);
  const users = records(list.Users ?? list.UserList).flatMap((user) => {
    const id = textField(user, 'UserID')?.trim();
    return id ? [{ id, name: displayName(user, 'UserName', id) }] : [];
  });
  return users.length ? users : DEFAULT_USERS;
}

function nothingIfRefused(error: unknown): Fields {
  if (error instanceof MemberRefusal) return {};
  throw error;
}

function defaultSelection(
  library: MemberLibrary | undefined,
  preferredSpaceId: string,
): ScopeSelection | null {
  const space = library?.spaces.find(({ id }) => id === preferredSpaceId) ?? library?.spaces[0];
  const user = space?.users[0];
  return library && space && user ? scopeSelectionOf(library, space, user) : null;
}

function readWatch(watch: Fields): CloudWatchItem | null {
  const id = textField(watch, 'TaskID');
  if (!id) return null;
  const source = textField(watch, 'Path') ?? '';
  return {
    id,
    name: textField(watch, 'resource_name') || textField(watch, 'source_name') || source || id,
    source,
    target: textField(watch, 'ToURI') || textField(watch, 'ParentURI'),
    active: booleanField(watch, 'IsActive') === true,
    interval: numberField(watch, 'WatchInterval'),
    lastRun: textField(watch, 'LastExecutionTime'),
  };
}

function spaceIdOf(account: Fields): string {
  return textField(account, 'QuorindaleAccountID')?.trim() || DEFAULT_SPACE.id;
}

function displayName(record: Fields, field: string, id: string): string {
  return textField(record, field) || textField(record, 'Name') || id;
}

function records(list: unknown): Fields[] {
  return Array.isArray(list) ? list.map(fieldsOf) : [];
}
