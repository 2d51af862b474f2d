import type { Database } from 'better-sqlite3';

// Whoever owns the database writes while we read; its own steps are far shorter than this.
const LOCK_TIMEOUT_MS = 1000;

/**
 * Reads another program's SQLite database in one state. Nothing when it is missing, locked or damaged,
 * or when SQLite isn't installed.
 */
export async function readDatabase<T>(path: string, read: (database: Database) => T): Promise<T | undefined> {
  let database: Database | undefined;
  try {
    const { default: Sqlite } = await import('better-sqlite3');
    database = new Sqlite(path, { readonly: true, fileMustExist: true, timeout: LOCK_TIMEOUT_MS });
    return database.transaction(read)(database);
  } catch {
    return undefined;
  } finally {
    database?.close();
  }
}
