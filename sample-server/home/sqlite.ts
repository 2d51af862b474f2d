/*
 * Turns table descriptions into the bytes of a SQLite database, by filling a database in a
 * temporary folder, reading the file back and deleting the folder.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Database, loadSqlite } from '@shared/load-sqlite';

type Tables = Record<string, { columns: string; rows: Record<string, string | number | null>[] }>;

/** Builds a database with these tables. Returns undefined if SQLite can't be loaded. */
export async function databaseOf(tables: Tables): Promise<Buffer | undefined> {
  // Only a failure to load becomes undefined; an error while the tables are built still rejects.
  const openDatabase = await loadSqlite().catch(() => undefined);
  if (!openDatabase) return undefined;
  const folder = await mkdtemp(join(tmpdir(), 'sample-database-'));
  const path = join(folder, 'database');
  try {
    const database = openDatabase(path, { readOnly: false });
    try {
      writeTables(database, tables);
    } finally {
      // Closes before the read below, so that the file is complete and no longer held open when
      // its folder is removed.
      database.close();
    }
    // The `await` matters: without it, the folder would be removed while the read is still
    // running.
    return await readFile(path);
  } finally {
    await rm(folder, { recursive: true });
  }
}

function writeTables(database: Database, tables: Tables): void {
  // Don't wait for the disk: the file is only read back.
  database.exec('PRAGMA synchronous = OFF; PRAGMA journal_mode = OFF; BEGIN');
  for (const [name, { columns, rows }] of Object.entries(tables)) {
    database.exec(`CREATE TABLE ${name} (${columns})`);
    for (const row of rows) {
      // Keys and values of a row come in the same order, so each value meets its own column. A row
      // may omit columns.
      const names = Object.keys(row);
      const values = names.map(() => '?');
      database
        .prepare(`INSERT INTO ${name} (${names.join(', ')}) VALUES (${values.join(', ')})`)
        .run(...Object.values(row));
    }
  }
  database.exec('COMMIT');
}
