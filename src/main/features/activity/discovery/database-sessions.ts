import { readDatabase } from '@main/shared/read-database';
import type { Database } from '@shared/load-sqlite';
import { thrownMessage } from '@shared/thrown-values';
import type { IndexedSessionFile } from './indexed-session-file';

/** A database with sessions that the index lacks. */
export interface UnreadDatabase {
  agentId: string;
  path: string;
  /** Why it can't be read. Missing if we don't know its form. */
  error?: string;
  /** When a database of an unknown form was last changed. */
  mtimeMs?: number;
}

export interface DatabaseSessions {
  files: IndexedSessionFile[];
  unreadDatabases: UnreadDatabase[];
}

/** Lists the sessions of a database. If it can't be read, returns the reason. */
export async function listDatabaseSessions(
  agentId: string,
  path: string,
  list: (database: Database) => IndexedSessionFile[],
): Promise<DatabaseSessions> {
  try {
    return { files: (await readDatabase(path, list)) ?? [], unreadDatabases: [] };
  } catch (error) {
    return { files: [], unreadDatabases: [{ agentId, path, error: thrownMessage(error) }] };
  }
}
