import { join } from 'node:path';
import { columnsOf, readDatabase } from '@main/shared/read-database';
import type { Database } from '@shared/load-sqlite';
import type { SessionDetail } from '@shared/sessions';
import { type Fields, numberField } from '@shared/untyped-input';
import { type DatabaseSessions, listDatabaseSessions } from '../discovery/database-sessions';
import { indexedSessionFile, newestFirst } from '../discovery/indexed-session-file';
import { parseOpenCodeSessionRows } from './opencode';
import type { HookState } from './session-parse-input';
import { OPENCODE_DB_URI_PREFIX } from './shared/session-file-ids';

interface StoredSession {
  row: Fields;
  version: (typeof VERSIONS)[number];
}

/** The tables of OpenCode's two versions. The scripts for other machines have the same. */
const VERSIONS = [
  { sessions: 'session', messages: 'message', order: 'time_created', columns: 'id, time_created, data' },
  {
    sessions: 'session_v2',
    messages: 'session_message',
    order: 'seq',
    columns: 'id, type, time_created, data',
  },
] as const;

const MAX_SESSIONS = 2000;

/** Lists the user's sessions that have messages, newest first. */
export function indexOpenCodeDbSessions(home: string): Promise<DatabaseSessions> {
  return listDatabaseSessions('opencode', databasePath(home), (database) => {
    const sessions = storedSessions(database, ({ sessions }) =>
      // Sub-agents' sessions have a parent. Older databases don't have the column.
      columnsOf(database, sessions).includes('parent_id') ? 'parent_id IS NULL' : '1',
    );
    const files = sessions.map(({ row }) =>
      indexedSessionFile('opencode', OPENCODE_DB_URI_PREFIX + row.id, changeTimeOf(row) || Date.now()),
    );
    return newestFirst(files).slice(0, MAX_SESSIONS);
  });
}

export async function parseOpenCodeDbSession(
  home: string,
  sessionId: string,
  hookState: HookState | null,
): Promise<SessionDetail | null> {
  const path = databasePath(home);
  const rows = await readDatabase(path, (database) => {
    const [session] = storedSessions(database, () => 'id = ?', sessionId);
    if (!session) return undefined;
    const { messages, order, columns } = session.version;
    const rowsOf = (table: string, columns: string, order: string) =>
      database
        .prepare(`SELECT ${columns} FROM ${table} WHERE session_id = ? ORDER BY ${order}`)
        .all(sessionId);
    return {
      session: session.row,
      messages: rowsOf(messages, columns, order),
      parts: messages === 'message' ? rowsOf('part', 'message_id, time_created, data', 'time_created') : [],
    };
  });
  return rows
    ? parseOpenCodeSessionRows({ ...rows, hookState, sourceFilePath: `${path}#${sessionId}` })
    : null;
}

/**
 * Returns the sessions that have messages. Version 2 has copied those of version 1, and some users went back,
 * so the copy that was changed last counts.
 */
function storedSessions(
  database: Database,
  condition: (version: StoredSession['version']) => string,
  ...values: string[]
): StoredSession[] {
  const newest = new Map<unknown, StoredSession>();
  const [version1, version2] = VERSIONS;
  const hasTable = ({ sessions }: StoredSession['version']) => columnsOf(database, sessions).length > 0;
  // Version 1 may have the second table of version 2. Of an unknown form, the query tells what is missing.
  const versions = hasTable(version2) ? VERSIONS.filter(hasTable) : [version1];
  for (const version of versions) {
    const rows = database
      .prepare(
        `SELECT id, directory, title, version, time_created, time_updated FROM ${version.sessions}
         WHERE ${condition(version)} AND id IN (SELECT session_id FROM ${version.messages})
         ORDER BY time_updated DESC LIMIT ${MAX_SESSIONS}`,
      )
      .all(...values);
    for (const row of rows) {
      const known = newest.get(row.id);
      if (!known || changeTimeOf(row) > changeTimeOf(known.row)) newest.set(row.id, { row, version });
    }
  }
  return [...newest.values()];
}

function changeTimeOf(row: Fields): number {
  return numberField(row, 'time_updated') || numberField(row, 'time_created') || 0;
}

function databasePath(home: string): string {
  return join(home, '.local', 'share', 'opencode', 'opencode.db');
}
