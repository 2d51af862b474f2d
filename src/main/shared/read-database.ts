import { statSync } from 'node:fs';
import { type Database, loadSqlite } from '@shared/load-sqlite';
import { thrownMessage } from '@shared/thrown-values';

// The database's owner writes while we read, but holds its locks for far less than this.
const LOCK_TIMEOUT_MS = 1000;

/**
 * Reads a consistent snapshot of another program's SQLite database. Returns undefined if there is none. Throws
 * if it is locked or damaged, or if SQLite can't be loaded.
 */
export async function readDatabase<T>(path: string, read: (database: Database) => T): Promise<T | undefined> {
  // Loading SQLite takes longer than the rest.
  if (!statSync(path, { throwIfNoEntry: false })?.size) return undefined;
  const openDatabase = await loadSqlite().catch((error) => {
    // Omit the list of all places where the binary was searched.
    throw new Error(`SQLite can't be loaded: ${thrownMessage(error).replace(/\s*Tried:.*/s, '')}`);
  });
  const database = openDatabase(path, { readOnly: true });
  try {
    database.exec(`PRAGMA busy_timeout = ${LOCK_TIMEOUT_MS}`);
    // Closing the database ends the transaction.
    database.exec('BEGIN');
    return read(database);
  } finally {
    database.close();
  }
}

/** Returns the names of a table's columns, or an empty list if there is no such table. */
export function columnsOf(database: Database, table: string): string[] {
  const rows = database.prepare('SELECT name FROM pragma_table_info(?)').all(table);
  return rows.map(({ name }) => String(name));
}
