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
  expect((await indexOpenCodeDbSessions(home)).files).toEqual([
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
  expect((await indexOpenCodeDbSessions(home)).files).toMatchObject([{ filePath: 'opencode-db://own' }]);
});

test('of a session that both versions have, the copy that was changed last counts', async () => {
  addSession('went-on', 2000, 'Of version 1');
  addSession('went-back', 4000, 'Of version 1');
  database.exec(`
    CREATE TABLE session_v2 AS SELECT id, NULL AS parent_id, directory, title, version, time_created, 3000 AS time_updated
      FROM session;
    CREATE TABLE session_message (id, session_id, type, seq, time_created, data);
    INSERT INTO session_v2 VALUES ('new', NULL, '/home/ada/shop', 'Gates', '2', 1000, 5000);
  `);
  const messages: [type: string, data: object][] = [
    ['agent-switched', { text: 'Left out' }],
    ['user', { text: 'Which gate leaks?', files: [] }],
    ['synthetic', { text: 'Read the log' }],
    [
      'assistant',
      { content: [{ type: 'reasoning', text: 'Hm.' }, { type: 'tool' }, { type: 'text', text: 'Gate 4.' }] },
    ],
  ];
  const insert = database.prepare('INSERT INTO session_message VALUES (?, ?, ?, ?, 1000, ?)');
  for (const session of ['went-on', 'went-back', 'new']) {
    // Their order is that of `seq`, not of the rows.
    for (const [seq, [type, data]] of [...messages.entries()].reverse()) {
      insert.run(`${session}-${seq}`, session, type, seq, JSON.stringify(data));
    }
  }
  const { files } = await indexOpenCodeDbSessions(home);
  const ids = files.map(({ filePath }) => filePath.slice('opencode-db://'.length));
  const details = await Promise.all(ids.map((id) => parseOpenCodeDbSession(home, id, null)));
  expect(details.map((detail) => [detail?.summary.id, ...outlineOf(detail)!.turns])).toEqual([
    ['new', { prompt: 'Which gate leaks?', reply: 'Gate 4.', recalled: [] }],
    ['went-back', { prompt: 'Of version 1', reply: '', recalled: [] }],
    ['went-on', { prompt: 'Which gate leaks?', reply: 'Gate 4.', recalled: [] }],
  ]);
  expect(details[0]?.turns[0]?.execCommandCount).toBe(1);
});

test('is empty without a database, and tells why one cannot be read', async () => {
  const nothing = { files: [], unreadDatabases: [] };
  expect(await indexOpenCodeDbSessions(join(home, 'nowhere'))).toEqual(nothing);
  database.exec('DROP TABLE session');
  const path = join(home, '.local/share/opencode/opencode.db');
  expect((await indexOpenCodeDbSessions(home)).unreadDatabases).toEqual([
    { agentId: 'opencode', path, error: 'no such table: session' },
  ]);
});
