import { createRequire } from 'node:module';
import type Database from 'better-sqlite3';

const require = createRequire(import.meta.url);

type Row = Record<string, string | number | null>;

/** Builds a database with these tables. Returns undefined if the optional SQLite package is missing. */
export function databaseOf(tables: Record<string, { columns: string; rows: Row[] }>): Buffer | undefined {
  let Sqlite: typeof Database;
  try {
    Sqlite = require('better-sqlite3');
  } catch {
    return undefined;
  }
  const database = new Sqlite(':memory:');
  try {
    for (const [name, { columns, rows }] of Object.entries(tables)) {
      database.exec(`CREATE TABLE ${name} (${columns})`);
      for (const row of rows) {
        const names = Object.keys(row);
        const values = names.map((column) => `@${column}`);
        database.prepare(`INSERT INTO ${name} (${names.join(', ')}) VALUES (${values.join(', ')})`).run(row);
      }
    }
    return database.serialize();
  } finally {
    database.close();
  }
}
