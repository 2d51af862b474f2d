import type { RemoteJsonResult } from '@main/features/remote-machine/remote-machine.service';
import type { RemoteMachine } from '@shared/machines';
import type { SessionSummary } from '@shared/sessions';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type IndexedSessionFile, indexedSessionFile } from '../discovery/indexed-session-file';
import { SessionLoader } from './session-loader';
import type { ParsedLog } from './session-log';
import type { RunSessionWork } from './session-threads';

interface Log {
  changed: number;
  size?: number;
  /** The session's id. Without it, the log has no session. */
  id?: string;
  bytes?: number;
  unreadable?: boolean;
}

let logs: Record<string, Log>;
let titles: object[];
/** The files that the loader has accessed since the last check. */
let seen: string[];
let loader: SessionLoader;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] });
  logs = { b: { id: 'session b', changed: 2 }, a: { id: 'session a', changed: 1 } };
  titles = [];
  seen = [];
  loader = new SessionLoader(undefined, () => {}, run as RunSessionWork);
});
afterEach(() => {
  vi.useRealTimers();
});

async function run(work: string, _home: string, file: IndexedSessionFile): Promise<unknown> {
  if (work === 'readTitleIndex') return titles.map((title) => JSON.stringify(title)).join('\n');
  if (work === 'readLocalSession') return readLog(file.filePath);
  if (work !== 'collectAntigravitySessionFiles') return { files: [], unread: [], unreadDatabases: [] };
  seen.push('folders');
  const files = Object.entries(logs).map(([path, { changed, size }]) =>
    indexedSessionFile('codex', path, changed, size),
  );
  return { files, unread: [] };
}

function readLog(path: string): ParsedLog {
  seen.push(path);
  const { id, bytes = 0, unreadable } = logs[path]!;
  if (unreadable) throw new Error('no permission');
  const summary = id ? ({ id, agentId: 'codex', title: `log ${path}` } as SessionSummary) : null;
  const detail = JSON.stringify({ summary, turns: [] }).padEnd(bytes);
  return { summary, detail: new TextEncoder().encode(detail) };
}

/** Returns all session titles, and the files that were accessed to get them. */
async function list() {
  const details = await loader.parseBatch(null, (await loader.scanAllIndexedFiles(false, null)).files);
  return [details.map((detail) => detail?.summary.title), seen.splice(0)];
}

const pass = (seconds: number) => vi.advanceTimersByTime(1000 * seconds);

test('folders are searched every 15 seconds, and a log is read when it has changed', async () => {
  expect(await list()).toEqual([
    ['log b', 'log a'],
    ['folders', 'b', 'a'],
  ]);
  pass(14);
  logs.a!.changed = 3;
  expect(await list()).toEqual([['log b', 'log a'], []]);
  pass(1);
  expect(await list()).toEqual([
    ['log a', 'log b'],
    ['folders', 'a'],
  ]);
  pass(15);
  logs.a!.size = 500;
  expect(await list()).toEqual([
    ['log a', 'log b'],
    ['folders', 'a'],
  ]);
});

test('a log without a session is remembered, one that could not be read is not', async () => {
  logs = { empty: { changed: 2 }, locked: { changed: 1, unreadable: true } };
  expect(await list()).toEqual([
    [undefined, undefined],
    ['folders', 'empty', 'locked'],
  ]);
  expect(await list()).toEqual([[undefined, undefined], ['locked']]);
});

test('a session that its agent has renamed is not read again', async () => {
  await list();
  pass(15);
  titles = [{ id: 'session a', thread_name: 'Renamed' }];
  expect(await list()).toEqual([['log b', 'Renamed'], ['folders']]);
});

test('of very long sessions only the latest stay in memory', async () => {
  logs = Object.fromEntries([4, 3, 2, 1].map((i) => [i, { id: `${i}`, changed: i, bytes: 15_000_000 }]));
  await list();
  const [, read] = await list();
  expect(read).toEqual(['4']);
});

test('a machine that no longer answers is not asked for one log after the other', async () => {
  const execPythonJson = vi.fn(async () => ({ ok: false as const, error: 'no route to host' }));
  const files = Array.from({ length: 50 }, (_, i) => indexedSessionFile('pi', `${i}`, i));
  const remote = new SessionLoader({ execPythonJson }, () => {}, run as RunSessionWork);
  for await (const details of remote.parseAll({ id: 'box' } as RemoteMachine, files)) {
    expect(details).toEqual([]);
  }
  expect(execPythonJson).toHaveBeenCalledTimes(1);
});

test('a log that fails to parse costs its machine no other session', async () => {
  logs.a!.unreadable = true;
  const execPythonJson = async () => ({ ok: true as const, data: { items: { a: {}, b: {} } } });
  const parse = async (_work: string, file: IndexedSessionFile) => readLog(file.filePath);
  const remote = new SessionLoader({ execPythonJson }, () => {}, parse as RunSessionWork);
  const open = (path: string) =>
    remote.parseBatch({ id: 'box' } as RemoteMachine, [indexedSessionFile('pi', path, 1)]);
  expect(await open('a')).toEqual([null]);
  expect(await open('b')).toMatchObject([{ summary: { id: 'session b' } }]);
});

test.each<[string, () => void, string | undefined, string[]]>([
  ['as it is in its log', () => {}, 'log a', []],
  ['from its log after that has changed', () => Object.assign(logs.a!, { changed: 3 }), 'log a', ['a']],
  [
    'from the newest of its logs',
    () => Object.assign(logs, { 'session a.2': { id: 'session a', changed: 3 } }),
    'log session a.2',
    ['session a.2'],
  ],
  ['from memory after its log is gone', () => delete logs.a, 'log a', []],
  [
    'not at all after its log has begun anew',
    () => Object.assign(logs, { a: { changed: 3 } }),
    undefined,
    ['a'],
  ],
])('a session is opened %s', async (_, change, title, read) => {
  await list();
  change();
  pass(15);
  expect((await loader.findSession(null, 'session a'))?.summary.title).toBe(title);
  expect(seen).toEqual(['folders', ...read]);
});

test('a machine that stops responding keeps its last index, and its unread logs are not empty ones', async () => {
  const box = { id: 'box' } as RemoteMachine;
  const files = [{ agentId: 'codex', filePath: '/a.jsonl', mtimeMs: 1 }];
  let response: RemoteJsonResult = { ok: true, data: { files, now: Date.now() - 3_600_000 } };
  const remote = new SessionLoader({ execPythonJson: async () => response }, () => {}, run as RunSessionWork);
  const first = await remote.scanAllIndexedFiles(false, box);
  expect(first).toMatchObject({ files, clockLag: 3_600_000 });
  response = { ok: false, error: 'offline' };
  expect(await remote.scanAllIndexedFiles(true, box)).toEqual({ ...first, failure: 'offline' });
  expect(await remote.parseBatch(box, first.files)).toEqual([undefined]);
  expect(remote.getReadFailure(box)).toBe('offline');
});
