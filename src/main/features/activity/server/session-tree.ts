import { type TargetServer, withQuery } from '@main/features/workbench-auth/target-server';
import type { ExpiringValue } from '@main/shared/expiring-cache';
import { isNotFound, NO_RESPONSE } from '@main/shared/server-result';
import { fieldsOf, isRecord, textField } from '@shared/untyped-input';
import {
  deriveKxSessionIdCandidates,
  extractKxSessionDirUri,
  extractKxSessionIdFromUri,
  type SessionIdentity,
} from '../ids/server-session-ids';

/** Directory addresses by server session id. */
export type SessionDirs = Map<string, string>;

export interface RemoteSessionTree {
  sessionDirs: SessionDirs;
  /** True when the listing was truncated. */
  hasMore: boolean;
}

interface RemoteSessionTreePage extends RemoteSessionTree {
  /** Counts all rows, including those that aren't sessions. */
  rowCount: number;
}

export interface RemoteSessionMatch {
  sessionId: string;
  dirUri: string;
}

/** The signed-in user's own sessions. */
export const OWN_SESSIONS_URI = 'halvet://~/sessions/';

const HOME_ALIAS = 'halvet://~/';
const REMOTE_SESSIONS_TREE_PAGE_SIZE = 2000;
const REMOTE_SESSIONS_TREE_MAX_PAGES = 50;
const REMOTE_SESSIONS_TREE_CACHE_TTL_MS = 60_000;
const REMOTE_SESSIONS_TREE_ERROR_TTL_MS = 10_000;

/** Lists the sessions page by page. A failed page leaves the tree incomplete. */
export async function fetchRemoteSessionDirs(
  server: TargetServer,
): Promise<ExpiringValue<RemoteSessionTree>> {
  const sessionDirs: SessionDirs = new Map();
  const treeOf = (hasMore: boolean, lifetimeMs = REMOTE_SESSIONS_TREE_CACHE_TTL_MS) => ({
    value: { sessionDirs, hasMore },
    lifetimeMs,
  });
  let offset = 0;
  for (let page = 0; page < REMOTE_SESSIONS_TREE_MAX_PAGES; page++) {
    const response = await server.lookWithTimeout(buildRemoteSessionsTreePath(offset));
    if (isNotFound(response)) return treeOf(false);
    if (!response.ok || !isRecord(response.document)) {
      // Don't cache a request that got no response, so that the next caller retries.
      return treeOf(page > 0, response.status === NO_RESPONSE ? 0 : REMOTE_SESSIONS_TREE_ERROR_TTL_MS);
    }

    const { sessionDirs: dirs, hasMore, rowCount } = parseRemoteSessionTreeEntries(response.document);
    const knownCount = sessionDirs.size;
    for (const [id, dirUri] of dirs) learnSessionDir(sessionDirs, id, dirUri);
    if (!hasMore) return treeOf(false);
    // Some servers ignore the offset and send their first page every time.
    if (rowCount === 0 || (page > 0 && sessionDirs.size === knownCount)) break;
    offset += rowCount;
  }
  return treeOf(true);
}

function buildRemoteSessionsTreePath(offset = 0): string {
  return withQuery('/api/v1/fs/tree', {
    uri: OWN_SESSIONS_URI,
    level_limit: 1,
    node_limit: REMOTE_SESSIONS_TREE_PAGE_SIZE,
    ...(offset > 0 && { offset }),
    output: 'original',
  });
}

function parseRemoteSessionTreeEntries(payload: unknown): RemoteSessionTreePage {
  const page = fieldsOf(payload);
  const rows = [page.result, page.items].find(Array.isArray) ?? [];
  const sessionDirs: SessionDirs = new Map();
  for (const row of rows) {
    const session = readRow(row);
    if (session) learnSessionDir(sessionDirs, session.sessionId, session.dirUri);
  }
  return { sessionDirs, hasMore: (page.has_more ?? page.hasMore) === true, rowCount: rows.length };
}

/** A URI with an explicit user id replaces one with the "~" alias, never the reverse. */
export function learnSessionDir(dirs: SessionDirs, sessionId: string, dirUri: string): void {
  const known = dirs.get(sessionId);
  if (!known || (known.startsWith(HOME_ALIAS) && !dirUri.startsWith(HOME_ALIAS))) dirs.set(sessionId, dirUri);
}

/** Finds the id under which the server holds a session. */
export function matchRemoteSessionDir({
  remoteSessionDirs,
  ...identity
}: SessionIdentity & { remoteSessionDirs: ReadonlyMap<string, string> }): RemoteSessionMatch | undefined {
  const sessionId = deriveKxSessionIdCandidates(identity).find((id) => remoteSessionDirs.has(id));
  return sessionId ? { sessionId, dirUri: remoteSessionDirs.get(sessionId)! } : undefined;
}

function readRow(row: unknown): RemoteSessionMatch | undefined {
  if (!isRecord(row) || row.isDir === false || row.is_dir === false) return undefined;
  const uri = textField(row, 'uri');
  const named = extractKxSessionIdFromUri(uri);
  const sessionId = named ?? (firstSegment(row, 'rel_path') || firstSegment(row, 'name'));
  if (!sessionId || sessionId.startsWith('.')) return undefined;
  return { sessionId, dirUri: named ? extractKxSessionDirUri(uri)! : OWN_SESSIONS_URI + sessionId };
}

function firstSegment(row: Record<string, unknown>, name: string): string {
  const path = textField(row, name)?.trim().replace(/^\/+/, '') ?? '';
  return path.split('/', 1)[0]!.trim();
}
