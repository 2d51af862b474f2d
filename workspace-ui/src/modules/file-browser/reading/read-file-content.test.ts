import { FakeTreeServer, ok } from '@workspace-ui/components/directory-tree/testing/fake-tree-server';
import { refusal } from '@workspace-ui/testing/scripted-client';
import { expect, test, vi } from 'vitest';
import { readDirectorySummary } from './read-directory-summary';
import { readFileContent } from './read-file-content';
import { type PreviewText, readPreviewText } from './read-preview-text';
import { stripMemoryFields } from './strip-memory-fields';

const FIELDS = '<!-- MEMORY_FIELDS {"a":1} -->';
const WITH_CONFLICTS = '# Page\n\n<!-- CONFLICTS_CONTENT\n[]\n-->\n';

const lines = (count: number) => Array.from({ length: count }, (_, index) => `line ${index + 1}\n`).join('');

/** Reads a file for the preview, and returns everything that it shows on the way. */
async function readPreview(path: string, text: string, options: { size?: number; stored?: Uint8Array } = {}) {
  const server = new FakeTreeServer({ [path]: text });
  server.intercept = (request) =>
    request === 'content/download' ? new Response(options.stored as BodyInit) : undefined;
  const shown: PreviewText[] = [];
  const request = {
    client: server.client,
    uri: `halvet://${path}`,
    options: { signal: new AbortController().signal },
    size: options.size,
  };
  const done = readPreviewText(request, (preview) => shown.push(preview));
  return { server, shown, done };
}

test.each([
  ['markdown', `text\n\n${FIELDS}\n${FIELDS}\n\u3000`, 'text'],
  ['markdown', 'text\n<!-- MEMORY_FIELDS cut off', 'text'],
  ['yaml', `a: 1\n${FIELDS}`, 'a: 1'],
  ['markdown', `${FIELDS}\nmore`, undefined],
  ['markdown', `\`\`\`\n${FIELDS}`, undefined],
  ['markdown', '<!-- MEMORY_FIELDS名 -->', undefined],
  ['text', 'text\n<!-- MEMORY_FIELDS cut off', undefined],
  ['yaml', `a: |\n  ${FIELDS}\n`, undefined],
] as const)('the memory trailer of the %s %j', async (kind, text, stripped) => {
  expect(await stripMemoryFields(text, kind)).toBe(stripped ?? text);
});

const MIB = 1024 * 1024;

test.each([
  ['a text of exactly the first lines', 'a.txt', 2000, undefined, [[2000]]],
  ['a longer text', 'a.txt', 2500, undefined, [[2000, { lines: 2000, rest: 'loading' }], [2500]]],
  ['a page, which needs its end', 'a.html', 2500, undefined, [[2500]]],
  ['a memory, whose trailer is at its end', 'user/u1/memories/a.md', 2500, undefined, [[2500]]],
  [
    'a text over the hard limit',
    'a.log',
    12_000,
    60 * MIB,
    [
      [2000, { lines: 2000, rest: 'loading' }],
      [10_000, { lines: 10_000 }],
    ],
  ],
  ['records over the hard limit', 'a.csv', 12_000, 60 * MIB, [[10_000, { lines: 10_000 }]]],
  ['a page over the hard limit', 'a.html', 12_000, 60 * MIB, [[0]]],
  [
    'markdown over the hard limit',
    'a.md',
    2500,
    60 * MIB,
    [
      [2000, { lines: 2000, rest: 'loading' }],
      [2000, { lines: 2000 }],
    ],
  ],
])('of %s the preview shows as many lines as its viewer can', async (_, path, count, size, expected) => {
  const { shown, done } = await readPreview(path, lines(count), { size });
  await done;
  expect(
    shown.map(({ content, part }) => [content.split('\n').length - 1, part].filter((x) => x !== undefined)),
  ).toEqual(expected);
});

test('a large rest is read when the user asks, and after a failure once more', async () => {
  const { server, shown, done } = await readPreview('a.log', lines(2500), { size: 9 * MIB });
  await vi.waitFor(() => expect(shown.at(-1)?.part).toMatchObject({ rest: 'large' }));
  expect(server.queries('content/read')).toHaveLength(1);

  server.intercept = () => refusal(500, 'BUSY');
  shown.at(-1)?.part?.readRest?.();
  await vi.waitFor(() => expect(shown.at(-1)?.part).toMatchObject({ rest: 'failed' }));
  server.intercept = () => undefined;
  shown.at(-1)?.part?.readRest?.();
  await done;
  expect([shown.at(-1)?.content, shown.at(-1)?.part]).toEqual([lines(2500), undefined]);
});

test('a text that turns out to be over the hard limit names all of its lines', async () => {
  const line = `${'x'.repeat(999)}\n`;
  const { shown, done } = await readPreview('a.ts', line.repeat(17_000));
  await done;
  expect(shown.at(-1)?.part).toEqual({ lines: 2097, totalLines: 17_000 });
});

const GBK = Buffer.from('d5e2cac7d2bbb8f6d6d0cec4b5c4cec4bcfe0a'.repeat(8), 'hex');
const FILE = '这是一个中文的文件\n'.repeat(8);

test.each([
  ['GBK', 'a.csv', GBK, FILE],
  ['GBK behind English', 'a.txt', Buffer.concat([Buffer.from(lines(40_000)), GBK]), lines(40_000) + FILE],
  ['UTF-16', 'a.txt', Buffer.from(`\uFEFF${FILE}`, 'utf16le'), FILE],
  ['UTF-8 with a replacement character', 'a.txt', Buffer.from('a\uFFFD票'), 'a\uFFFD票'],
])('a text in %s is shown as its author saved it', async (_, path, stored, text) => {
  const { shown, done } = await readPreview(path, stored.toString(), { stored });
  await done;
  expect(shown.at(-1)?.content).toBe(text);
  expect(shown.slice(0, -1).some(({ content }) => content.includes('\uFFFD'))).toBe(false);
});

test('conflict blocks are hidden at once, and come back only outside a wiki', async () => {
  const outside = await readPreview('resources/a.md', WITH_CONFLICTS);
  const inside = await readPreview('user/u1/compile/w/a.md', WITH_CONFLICTS);
  await Promise.all([outside.done, inside.done]);
  expect(outside.shown.map(({ content }) => content.trim())).toEqual(['# Page', WITH_CONFLICTS.trim()]);
  expect(inside.shown.map(({ content }) => content.trim())).toEqual(['# Page', '# Page']);
  expect(inside.shown.at(-1)).toMatchObject({ wiki: true, compileOutput: true });
});

test('an answer that is no text is an error, not an empty file', async () => {
  const server = new FakeTreeServer([]);
  server.intercept = () => ok(null);
  await expect(readFileContent(server.client, 'halvet://a.md')).rejects.toThrow('服务器没有返回所需的内容');
});

test("a summary that isn't ready is empty, one failed level keeps the other, and two fail", async () => {
  const server = new FakeTreeServer([]);
  const summaryOf = (abstract?: string, overview?: string) => {
    server.intercept = (path) => {
      const text = path.endsWith('abstract') ? abstract : overview;
      return text ? ok(text) : refusal(500, path);
    };
    return readDirectorySummary(server.client, 'halvet://r/docs/');
  };
  expect(
    await summaryOf(
      '# halvet://r/docs [Directory abstract is not ready]\n',
      '# docs\r\n\r\n[Directory overview is not ready]',
    ),
  ).toEqual({ abstract: '', overview: '' });
  expect(await summaryOf('Short')).toEqual({
    abstract: 'Short',
    overview: '',
    overviewError: 'content/overview',
  });
  await expect(summaryOf()).rejects.toThrow('content/abstract');
});
