import { FakeTreeServer, ok } from '@workspace-ui/components/directory-tree/testing/fake-tree-server';
import { refusal } from '@workspace-ui/testing/scripted-client';
import { expect, test } from 'vitest';
import { readDirectorySummary } from './read-directory-summary';
import { readFileContent } from './read-file-content';
import { stripMemoryFields } from './strip-memory-fields';

const FIELDS = '<!-- MEMORY_FIELDS {"a":1} -->';
const WITH_CONFLICTS = '# Page\n\n<!-- CONFLICTS_CONTENT\n[]\n-->\n';

function readPreview(path: string, text: string, lineLimit = 10) {
  const { client } = new FakeTreeServer({ [path]: text });
  return readFileContent(client, `halvet://${path}`, {}, { lineLimit, deferWiki: true });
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

test('a text that reaches the limit is truncated, but a memory is judged without its trailer', async () => {
  expect(await readPreview('resources/a.txt', 'a\nb\n', 2)).toMatchObject({ truncated: true });
  expect(await readPreview('user/u1/memories/a.md', `a\nb\n${FIELDS}`, 2)).toMatchObject({
    content: 'a\nb',
    truncated: false,
  });
});

test('conflict blocks are hidden at once, and come back only outside a wiki', async () => {
  const outside = await readPreview('resources/a.md', WITH_CONFLICTS);
  const inside = await readPreview('user/u1/compile/w/a.md', WITH_CONFLICTS);
  expect([outside.content.trim(), inside.content.trim()]).toEqual(['# Page', '# Page']);
  expect(await outside.resolveWiki?.()).toMatchObject({ content: WITH_CONFLICTS, wiki: false });
  expect(await inside.resolveWiki?.()).toMatchObject({
    content: inside.content,
    wiki: true,
    compileOutput: true,
  });
});

test('an answer that is no text is an error, not an empty file', async () => {
  const server = new FakeTreeServer([]);
  server.intercept = () => ok(null);
  await expect(readFileContent(server.client, 'halvet://a.md')).rejects.toThrow(
    'The server sent no file content',
  );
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
