import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { zstd } from '../../../../../sample-server/home/zstd';
import { parseClaudeSessionJsonl } from '../parsers/claude-code';
import { logOf, outlineOf } from '../testing/logs';
import { readBoundedSessionFileText } from './local-log';

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'logs-'));
});
afterAll(() => rm(folder, { recursive: true }));

const prompt = (content: string) => ({ type: 'user', message: { content } });
const reply = (text: string) => ({ type: 'assistant', message: { content: [{ type: 'text', text }] } });
/** Builds tool output in lines of 100,000 characters. */
const output = (millions: number) =>
  Array.from({ length: 10 * millions }, () => ({ ...prompt('x'.repeat(100_000)), toolUseResult: {} }));
const withContent = (content: object[]) => ({ type: 'user', message: { content } });
const withImage = (text: string) =>
  withContent([
    { type: 'text', text },
    { type: 'image', source: { data: 'iVBO'.repeat(1e6) } },
  ]);
const manyTexts = withContent(Array.from({ length: 75 }, () => ({ type: 'text', text: 'x'.repeat(40_000) })));

const parse = (jsonlText: string) => parseClaudeSessionJsonl(logOf([jsonlText]));
const isPrompt = (line: string) => parse(line) !== null;

test.each([
  ['a log that just fits', [prompt('First'), ...output(3.9), reply('Done')], [['First', 'Done']]],
  [
    'its middle is left out',
    [
      prompt('First'),
      reply('One'),
      ...output(3),
      prompt('Lost'),
      ...output(3),
      prompt('Last'),
      reply('Done'),
    ],
    [
      ['First', 'One'],
      ['Last', 'Done'],
    ],
  ],
  [
    'the last run is longer than what is read of the end',
    [
      prompt('First'),
      ...output(2),
      prompt('Lost'),
      ...output(1),
      prompt('Last'),
      ...output(5),
      reply('Done'),
    ],
    [
      ['First', ''],
      ['Last', 'Done'],
    ],
  ],
  ['one run is all there is', [prompt('First'), ...output(12), reply('Done')], [['First', 'Done']]],
  [
    'a line in the last run is too long to tell whether it is a prompt',
    [prompt('First'), reply('One'), ...output(1), manyTexts, ...output(4), reply('Done')],
    [['First', 'One']],
  ],
  [
    'lines with screenshots, one of them in the last run',
    [
      withImage('First'),
      reply('One'),
      withImage('Second'),
      { ...withImage(''), toolUseResult: {} },
      reply('Done'),
    ],
    [
      ['First', 'One'],
      ['Second', 'Done'],
    ],
  ],
  [
    'the last run is long and began with a screenshot',
    [prompt('First'), ...output(3), withImage('Last'), ...output(5), reply('Done')],
    [
      ['First', ''],
      ['Last', 'Done'],
    ],
  ],
])('%s', async (_, records, turns) => {
  const lines = logOf(records).jsonlText;
  const half = lines.indexOf('\n', lines.length / 2) + 1;
  const base = { thread_id: 'first', end_byte_offset: half };
  const header = JSON.stringify({ payload: { history_base: base } });
  const files = {
    plain: lines,
    'packed.zstd': zstd(lines),
    'continues-the-packed-one': `${header}\n${lines.slice(half)}`,
  };
  for (const [name, content] of Object.entries(files)) {
    await writeFile(join(folder, name), content);
    const log = { filePath: join(folder, name), earlierLogs: { first: join(folder, 'packed.zstd') } };
    const text = await readBoundedSessionFileText(log, isPrompt);
    expect(text.length).toBeLessThanOrEqual(4_000_000);
    expect(outlineOf(parse(text))?.turns.map(({ prompt, reply }) => [prompt, reply])).toEqual(turns);
  }
});

test.each([
  ['back to a turn', 'Third', ['First', 'Third', 'Last'], 1],
  ['to its start', 'nothing', ['First', 'Second', 'Third', 'Last'], 0],
])('for a commit, a long log is read %s', async (_, found, prompts, gaps) => {
  const records = ['First', 'Second', 'Third', 'Last'].flatMap((text) => [prompt(text), ...output(2.5)]);
  const file = join(folder, 'for-a-commit');
  await writeFile(file, logOf(records).jsonlText);
  const isEnough = (lines: string) => lines.includes(found);
  const session = parse(await readBoundedSessionFileText({ filePath: file }, isPrompt, isEnough))!;
  expect(session.turns.map(({ userPrompt }) => userPrompt)).toEqual(prompts);
  expect(session.gaps).toHaveLength(gaps);
});

test('of a prompt that is too long, the beginning and the end are kept', async () => {
  const file = join(folder, 'pasted');
  await writeFile(file, JSON.stringify(prompt(`Read this: ${'"pasted" '.repeat(1e6)}What is wrong?`)));
  const [turn] = parse(await readBoundedSessionFileText({ filePath: file }, isPrompt))!.turns;
  expect(turn!.userPrompt).toMatch(
    /^Read this: "pasted" .*\[… 8950025 characters left out …\].* What is wrong\?$/s,
  );
});
