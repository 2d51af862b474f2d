import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { outlineOf } from '@main/features/activity/testing/logs';
import { type Database, loadSqlite } from '@shared/load-sqlite';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { indexOpenCodeDbSessions, parseOpenCodeDbSession } from './opencode-database';

let home: string;
let database: Database;

// OpenCode holds its database open while we read, so the newest rows are still in the write-ahead log.
beforeEach(async () => {
  home = mkdtempSync(join(tmpdir(), 'opencode-'));
  const folder = join(home, '.local', 'share', 'opencode');
  mkdirSync(folder, { recursive: true });
  database = (await loadSqlite())(join(folder, 'opencode.db'), { readOnly: false });
  database.exec('PRAGMA journal_mode = WAL');
  database.exec(`
    CREATE TABLE session (id TEXT PRIMARY KEY, directory TEXT, title TEXT, version TEXT,
      time_created INTEGER, time_updated INTEGER);
    CREATE TABLE message (id TEXT PRIMARY KEY, session_id TEXT, time_created INTEGER, data TEXT);
    CREATE TABLE part (id TEXT PRIMARY KEY, message_id TEXT, session_id TEXT, time_created INTEGER, data TEXT);
  `);
});

afterEach(() => {
  database.close();
  rmSync(home, { recursive: true });
});

function addSession(id: string, updated: number, prompt?: string): void {
  database
    .prepare(`INSERT INTO session VALUES (?, '/home/ada/shop', 'Basket', '1', 1000, ?)`)
    .run(id, updated);
  if (!prompt) return;
  database.prepare(`INSERT INTO message VALUES (?, ?, 1000, '{"role":"user"}')`).run(`m-${id}`, id);
  const part = JSON.stringify({ type: 'text', text: prompt });
  database.prepare('INSERT INTO part VALUES (?, ?, ?, 1000, ?)').run(`p-${id}`, `m-${id}`, id, part);
}

test('finds the sessions that have messages, newest first, and reads one beside the running agent', async () => {
  addSession('old', 2000, 'Old');
  addSession('empty', 4000);
  addSession('new', 3000, 'Why is the basket empty?');
  expect(await indexOpenCodeDbSessions(home)).toEqual([
    { agentId: 'opencode', filePath: 'opencode-db://new', mtimeMs: 3000 },
    { agentId: 'opencode', filePath: 'opencode-db://old', mtimeMs: 2000 },
  ]);
  const detail = await parseOpenCodeDbSession(home, 'new', { capturedSinceCommit: 0 });
  expect(outlineOf(detail)).toMatchObject({
    title: 'Basket',
    turns: [{ prompt: 'Why is the basket empty?' }],
  });
  expect(detail?.summary.committed).toBe(true);
  expect(detail?.summary.sourceFilePath).toBe(join(home, '.local/share/opencode/opencode.db#new'));
});

test('leaves out the sessions of sub-agents', async () => {
  addSession('own', 2000, 'Survey the gates');
  addSession('survey', 3000, 'Survey the north gate');
  database.exec(
    "ALTER TABLE session ADD parent_id TEXT; UPDATE session SET parent_id = 'own' WHERE id = 'survey'",
  );
  expect(await indexOpenCodeDbSessions(home)).toMatchObject([{ filePath: 'opencode-db://own' }]);
});

test('is empty without a database, and without its tables', async () => {
  expect(await indexOpenCodeDbSessions(join(home, 'nowhere'))).toEqual([]);
  database.exec('DROP TABLE message');
  expect(await indexOpenCodeDbSessions(home)).toEqual([]);
  expect(await parseOpenCodeDbSession(home, 'any', null)).toBeNull();
});
