/*
 * Tests FileLogger through the files it writes. Each test gets its own folder and a clock that
 * stands still, so file names and timestamps can be compared exactly. Most tests log something
 * through a logger made by `start` and read the result back with `logged`.
 */
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Logger } from '@nestjs/common';
import { temporaryFolder } from '@testing/temporary-folder';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type FileLogConfig, FileLogger } from './file-log';

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
  vi.useFakeTimers({ now: new Date('2026-03-10T12:00:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
});

const start = (changes: Partial<FileLogConfig> = {}) =>
  new FileLogger(folder, {
    maxFileSize: 100_000,
    retentionDays: 7,
    redactKeys: ['authorization', 'cookie', 'password', 'token'],
    transports: [],
    ...changes,
  });
const logged = (file = 'desktop-2026-03-10-1.log') => readFileSync(join(folder, file), 'utf8');

test("the framework's loggers write here, with their name, their stack and their details", () => {
  // From here on, loggers made with `new Logger` pass their entries to this one. The
  // InstanceLoader entry below is left out on purpose, so the expected text has only two entries.
  Logger.overrideLogger(start());
  const logger = new Logger('Sync');
  logger.log('done', { files: 3 });
  new Logger('InstanceLoader').log('SyncModule dependencies initialized');
  logger.error('broken', 'Error: broken\n    at x.ts:1:1');
  const time = '2026-03-10T12:00:00.000Z';
  expect(logged()).toBe(
    `${time} LOG [Sync] done {"files":3}\n${time} ERROR [Sync] broken Error: broken\n    at x.ts:1:1\n`,
  );
  // The mask removes the file type bits and leaves the permissions: the owner may read and write,
  // others nothing.
  expect(statSync(join(folder, 'desktop-2026-03-10-1.log')).mode & 0o777).toBe(0o600);
});

// Each row has an input and the text expected in the log. Keys match if they contain a listed word
// in any case, as accessToken contains "token". The last row shows that the word alone, without a
// value, stays.
test.each<[unknown, string]>([
  [{ a: [{ accessToken: 's3cret', kept: 1 }] }, '{"a":[{"accessToken":"[redacted]","kept":1}]}'],
  [{ headers: { 'Set-Cookie': ['s3cret'] } }, '{"headers":{"Set-Cookie":"[redacted]"}}'],
  ['GET /x\nAuthorization: Bearer s3cret\nAccept: */*', 'GET /x\nAuthorization: [redacted]\nAccept: */*'],
  ['cookie: a=s3cret; b=s3cret', 'cookie: [redacted]'],
  ['https://a.test/?token=s3cret&page=2', 'https://a.test/?token=[redacted]&page=2'],
  ['sent {"password":"s3\\"cret","name":"x"}', 'sent {"password":[redacted],"name":"x"}'],
  [{ body: '{"password":"s3cret"}' }, '{"body":"{\\"password\\":[redacted]}"}'],
  [{ cause: new Error('x-csrf-token: s3cret') }, 'Error: x-csrf-token: [redacted]'],
  ['The password was refused', 'The password was refused'],
])('secrets stay out of %j', (message, expected) => {
  start().log(message, 'Test');
  expect(logged()).toContain(expected);
  // Looks for the start of the secret only, because one row splits it with an escaped quote.
  expect(logged()).not.toContain('s3');
});

test('a full file is followed by the next one, also after a new start', () => {
  // An entry takes 67 bytes: 24 for the time, 30 for the message, 13 for the level, the name,
  // spaces and line break. Two make 134 and a third would exceed 150, so five entries fill three
  // files. Each call makes a new logger, which must find the last file and its size.
  const entry = () => start({ maxFileSize: 150 }).log('x'.repeat(30));
  for (let count = 0; count < 5; count++) entry();
  expect(readdirSync(folder)).toEqual([1, 2, 3].map((part) => `desktop-2026-03-10-${part}.log`));
  expect(logged('desktop-2026-03-10-3.log').length).toBeLessThan(150);
});

test('files beyond the retention time go, with the new day of a running application too', () => {
  // Seven days before March 10 is March 3, so the first file goes and the second stays until the
  // date changes. The third belongs to another log and is never touched.
  const files = ['desktop-2026-03-02-1.log', 'desktop-2026-03-03-1.log', 'notes-2020-01-01-1.log'];
  mkdirSync(folder, { recursive: true });
  for (const file of files) writeFileSync(join(folder, file), '');
  const logger = start();
  logger.log('today');
  expect(readdirSync(folder)).toEqual([files[1], 'desktop-2026-03-10-1.log', files[2]]);
  vi.setSystemTime(new Date('2026-03-11T00:00:01Z'));
  logger.log('tomorrow');
  expect(readdirSync(folder)).toEqual(['desktop-2026-03-10-1.log', 'desktop-2026-03-11-1.log', files[2]]);
});

test('a transport gets the entries from its level on', () => {
  const logger = start({ transports: [{ name: 'faults', level: 'error' }] });
  logger.warn('careful');
  logger.error('broken');
  logger.fatal('dead');
  // The pattern takes the last word of each line, which here is the message.
  expect(logged('faults-2026-03-10-1.log').match(/\w+$/gm)).toEqual(['broken', 'dead']);
});

test('a log that can not be written never disturbs the caller', () => {
  // A file where the folder should be makes every write fail. The circular value tests the step
  // before, which turns values into text outside the `try` of LogFiles.append.
  writeFileSync(join(folder, 'logs'), '');
  folder = join(folder, 'logs');
  const circle: Record<string, unknown> = {};
  circle.self = circle;
  expect(() => start().log(circle)).not.toThrow();
});
