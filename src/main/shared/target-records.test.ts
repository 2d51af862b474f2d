import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { isRecord } from '@shared/untyped-input';
import { expect, onTestFinished, test } from 'vitest';
import { hasTexts, TargetRecords } from './target-records';

interface Sent {
  sessionId: string;
  archiveUri?: string;
}

const isSent = (raw: unknown): raw is Sent => isRecord(raw) && hasTexts(raw, ['sessionId', 'archiveUri']);

test('one unusable record costs none of the others', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'target-records-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, 'records.json');
  const good = { sessionId: 's1' };
  const targets = { ours: { good, number: { sessionId: 5 }, text: 'x' }, broken: [], theirs: { good } };
  await writeFile(path, JSON.stringify({ version: 2, targets }));

  const records = new TargetRecords(path, isSent);
  expect([await records.read('ours'), await records.read('broken')]).toEqual([{ good }, {}]);
  await records.write('ours', { next: { sessionId: 's2', archiveUri: 'a' } });
  expect(JSON.parse(await readFile(path, 'utf8')).targets).toEqual({
    ours: { good, next: { sessionId: 's2', archiveUri: 'a' } },
    broken: {},
    theirs: { good },
  });
});
