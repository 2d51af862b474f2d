import { homedir } from 'node:os';
import { readDatabase } from '@main/shared/read-database';
import { buildHollowmereDbUri } from '@shared/hollowmere';
import type { SessionDetail } from '@shared/sessions';
import { type DatabaseSessions, listDatabaseSessions } from '../discovery/database-sessions';
import { indexedSessionFile, newestFirst } from '../discovery/indexed-session-file';
import { databasePathOf, discoverHollowmereInstances, type HollowmereInstance } from './instances';
import { normalizeHollowmereTimestampMs } from './journal-times';
import { parseHollowmereSessionBundle } from './session';
import { parseHollowmereDbUri } from './session-ref';
import { COUNTED, readView } from './view-rows';

const MAX_CHAT_SESSIONS_PER_INSTANCE = 80;

/** Returns one entry per chat, newest first. An entry's path is the id of the chat's view. */
export async function indexHollowmereDbSessions(home = homedir()): Promise<DatabaseSessions> {
  const instances = await discoverHollowmereInstances(home);
  const found = await Promise.all(instances.map(indexChats));
  return {
    files: newestFirst(found.flatMap(({ files }) => files)),
    unreadDatabases: found.flatMap(({ unreadDatabases }) => unreadDatabases),
  };
}

/** Reads one view, a chat or an epoch, by its id. */
export async function parseHollowmereDbSession(
  sessionId: string,
  home = homedir(),
): Promise<SessionDetail | null> {
  const ref = parseHollowmereDbUri(sessionId);
  if (!ref) return null;
  const path = databasePathOf(home, ref.instanceName);
  const bundle = await readDatabase(path, (database) => readView(database, path, ref));
  return bundle ? parseHollowmereSessionBundle(bundle) : null;
}

function indexChats({ dbPath, instanceName, mtimeMs }: HollowmereInstance): Promise<DatabaseSessions> {
  return listDatabaseSessions('hollowmere', dbPath, (database) => {
    const chats = database
      .prepare(
        `SELECT chat_id, MAX(CASE WHEN at_ms > 100000000000000 THEN at_ms / 1000 ELSE at_ms END) AS latest
         FROM cognition_journal WHERE kind = 'inbound' AND ${COUNTED} AND chat_id <> ''
         GROUP BY chat_id ORDER BY MAX(seq) DESC LIMIT ?`,
      )
      .all(MAX_CHAT_SESSIONS_PER_INSTANCE);
    return chats.map((row) => {
      const viewId = buildHollowmereDbUri(instanceName, 'chat', String(row.chat_id));
      const latest = normalizeHollowmereTimestampMs(Number(row.latest));
      return indexedSessionFile('hollowmere', viewId, latest || mtimeMs);
    });
  });
}
