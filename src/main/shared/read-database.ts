import type { Database } from 'better-sqlite3';

// The database's owner writes while we read, but holds its locks for far less than this.
const LOCK_TIMEOUT_MS = 1000;

/**
 * Reads a consistent snapshot of another program's SQLite database. Returns undefined if it is missing,
 * locked or damaged, or if SQLite isn't installed.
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
