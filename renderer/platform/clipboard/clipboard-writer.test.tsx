/*
 * Checks the order of fallbacks and the final error of `createClipboardWriter`, using mocks as the
 * ways to write.
 */
import { expect, test, vi } from 'vitest';
import { createClipboardWriter } from './clipboard-writer';

const works = () => vi.fn(async () => {});
const fails = (reason: unknown) => vi.fn(async () => Promise.reject(reason));

test('the next way is tried only when one fails', async () => {
  // The third way must stay uncalled, because the second succeeds.
  const ways = [fails(new Error('no bridge')), works(), works()];
  await createClipboardWriter(ways)('text');
  expect(ways.map((way) => way.mock.calls)).toEqual([[['text']], [['text']], []]);
});

test.each([
  [new Error('denied'), 'denied'],
  ['odd', 'Failed to write text to clipboard'],
])('when no method works, the last error is thrown', async (reason, message) => {
  // The first error is overwritten by the second. A reason that isn't an `Error` gives the general
  // message.
  await expect(createClipboardWriter([fails(new Error('first')), fails(reason)])('text')).rejects.toThrow(
    message,
  );
});
