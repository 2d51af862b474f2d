import { expect, test } from 'vitest';
import { findTitleRow } from './bounded-log';

const named = (customTitle: string) => `{"type":"custom-title","customTitle":"${customTitle}"}`;
const output = `${JSON.stringify({ type: 'user', toolUseResult: { stdout: named('Quoted') } })}\n`;
const rows = (bytes: number) => output.repeat(Math.ceil(bytes / output.length));

test.each([
  ['far from the end', `${named('Old')}\n${named('Mine')}\n${rows(3e6)}`, 'Mine'],
  ['at the end', `${rows(1000)}${named('Old')}\n${rows(1000)}${named('Mine')}`, 'Mine'],
  ['across the boundary of what is read at a time', `${named('Mine')}\n`.padEnd(1e6 + 10, ' '), 'Mine'],
  ['only quoted in the output of a tool', rows(1000), undefined],
])('the name of a session %s', (_, text, title) => {
  const log = Buffer.from(`{"type":"user"}\n${text}`);
  const row = findTitleRow((start, end) => log.subarray(start, end), 16, log.length);
  expect(row).toBe(title ? named(title) : '');
});
