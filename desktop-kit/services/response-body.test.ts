import { Response } from 'undici';
import { expect, test } from 'vitest';
import { readText } from './response-body';

test.each([
  ['a text', '\uFEFFlow tide', 'low tide'],
  ['a text over the limit', 'x'.repeat(1024 * 1024 + 1), '响应超过 1 MB，已停止读取'],
])('%s is read up to the limit', async (_, body, expected) => {
  const read = readText(new Response(body), 1024 * 1024);
  expect(await read.catch((error) => error.message)).toBe(expected);
});
