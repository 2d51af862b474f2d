import { expect, test } from 'vitest';
import { packMessage, unpackMessage } from './large-message';

const long = 'ä€😀\n"\\'.repeat(20_000);

test.each([
  ['only small values', { id: 1, answer: { ok: true, value: null } }],
  [
    'long texts beside each other and in a list',
    { a: long, list: [`${long}1`, 'short'], b: `\uFEFF${long}` },
  ],
  ['a long text with half a character', { text: `${long}\ud83d` }],
])('%s arrive as they were', async (_, message) => {
  const body = await new Blob(packMessage(message)).arrayBuffer();
  expect(unpackMessage(new Uint8Array(body))).toEqual(message);
});
