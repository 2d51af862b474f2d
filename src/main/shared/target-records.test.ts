import { appendFile, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isRecord } from '@shared/untyped-input';
import { temporaryFolder } from '@testing/temporary-folder';
import { beforeEach, expect, test } from 'vitest';
import { hasTexts, TargetRecords } from './target-records';

interface Sent {
  sessionId: string;
  archiveUri?: string;
}

const isSent = (raw: unknown): raw is Sent => isRecord(raw) && hasTexts(raw, ['sessionId', 'archiveUri']);

let folder: string;
let path: string;
beforeEach(() => {
  folder = temporaryFolder();
  path = join(folder, 'records.json');
});

test('one unusable record costs none of the others, and stays in a copy', async () => {
  const good = { sessionId: 's1' };
  const targets = { ours: { good, number: { sessionId: 5 }, text: 'x' }, broken: [], theirs: { good } };
  const text = JSON.stringify({ version: 2, targets });
  await writeFile(path, text);

  const records = new TargetRecords(path, isSent);
  expect([await records.read('ours'), await records.read('broken')]).toEqual([{ good }, {}]);
  await records.write('ours', { next: { sessionId: 's2', archiveUri: 'a' } });
  expect(JSON.parse(await readFile(path, 'utf8')).targets).toEqual({
    ours: { good, next: { sessionId: 's2', archiveUri: 'a' } },
    broken: {},
    theirs: { good },
  });
  const [, copy] = await readdir(folder);
  expect(await readFile(join(folder, copy!), 'utf8')).toBe(text);
});

test('each record of a batch is on disk at once, and the next start finds those of a killed one', async () => {
  await new TargetRecords(path, isSent).write('ours', { a: { sessionId: 'a1' } });
  const killed = new TargetRecords(path, isSent);
  killed.runBatch(() => new Promise(() => {}));
  await killed.write('ours', { a: { sessionId: 'a2' } });
  await killed.write('ours', { b: { sessionId: 'b1' } });
  const all = { a: { sessionId: 'a2' }, b: { sessionId: 'b1' } };
  expect(await killed.read('ours')).toEqual(all);
  expect(await killed.find('ours', 'a')).toEqual(all.a);
  await appendFile(`${path}.journal`, '\n{"targetKey":"ours","records":{"c":{"sess');

  const next = new TargetRecords(path, isSent);
  expect(await next.read('ours')).toEqual(all);
  expect(JSON.parse(await readFile(path, 'utf8'))).toEqual({ version: 2, targets: { ours: all } });
  expect(await readdir(folder)).toEqual(['records.json']);
});

test('a batch rewrites the file once, at its end', async () => {
  const records = new TargetRecords(path, isSent);
  await records.runBatch(async () => {
    for (const id of ['a', 'b']) await records.write('ours', { [id]: { sessionId: id } });
    expect(await readdir(folder)).toEqual(['records.json.journal']);
  });
  expect(await readdir(folder)).toEqual(['records.json']);
  expect(await records.read('ours')).toEqual({ a: { sessionId: 'a' }, b: { sessionId: 'b' } });
});
