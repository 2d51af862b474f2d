import { join } from 'node:path';
import { columnsOf, readDatabase } from '@main/shared/read-database';
import type { SessionDetail } from '@shared/sessions';
import { numberField } from '@shared/untyped-input';
import { parseOpenCodeSessionRows } from './opencode';
import type { HookState } from './session-parse-input';

/** One session of the database, in the form of an index entry. */
export interface OpenCodeSessionSource {
  agentId: 'opencode';
  /** OPENCODE_DB_URI_PREFIX and the session's id. */
  filePath: string;
  mtimeMs: number;
}

export const OPENCODE_DB_URI_PREFIX = 'opencode-db://';

const MAX_SESSIONS = 2000;

/**
 * Lists the user's sessions that have messages, newest first. Empty if the database is missing or unreadable.
 */
export async function indexOpenCodeDbSessions(home: string): Promise<OpenCodeSessionSource[]> {
  const rows = await readDatabase(databasePath(home), (database) => {
    // Sub-agents' sessions have a parent. Older databases don't have the column.
    const isOwn = columnsOf(database, 'session').includes('parent_id') ? 'parent_id IS NULL' : '1';
    return database
      .prepare(
        `SELECT id, time_updated, time_created FROM session
         WHERE ${isOwn} AND id IN (SELECT session_id FROM message) ORDER BY time_updated DESC LIMIT ?`,
      )
      .all(MAX_SESSIONS);
  });
  return (rows ?? []).map((row) => {
    const changedAt = numberField(row, 'time_updated') || numberField(row, 'time_created');
    return {
      agentId: 'opencode',
      filePath: `${OPENCODE_DB_URI_PREFIX}${row.id}`,
      mtimeMs: changedAt || Date.now(),
    };
  });
}

export async function parseOpenCodeDbSession(
  home: string,
  sessionId: string,
  hookState: HookState | null,
): Promise<SessionDetail | null> {
  const path = databasePath(home);
  const rows = await readDatabase(path, (database) => ({
    session: database
      .prepare('SELECT id, directory, title, version, time_created, time_updated FROM session WHERE id = ?')
      .get(sessionId),
    messages: database
      .prepare('SELECT id, time_created, data FROM message WHERE session_id = ? ORDER BY time_created')
      .all(sessionId),
    parts: database
      .prepare('SELECT message_id, time_created, data FROM part WHERE session_id = ? ORDER BY time_created')
      .all(sessionId),
  }));
  if (!rows?.session) return null;
  const sourceFilePath = `${path}#${sessionId}`;
  return parseOpenCodeSessionRows({ ...rows, session: rows.session, hookState, sourceFilePath });
}

function databasePath(home: string): string {
  return join(home, '.local', 'share', 'opencode', 'opencode.db');
}
