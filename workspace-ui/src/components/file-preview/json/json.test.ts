import { expect, test } from 'vitest';
import { buildJsonFoldModel, prettyPrintJson, revealJsonLine, visibleJsonLines } from './json-fold-model';
import { isSessionMessagesFile, parseSessionMessages } from './session-messages';

test.each([
  ['empty containers', '{"a":[ ],"b":{\n}}', '{\n  "a": [],\n  "b": {}\n}'],
  [
    'strings and numbers as written',
    '["{,:\\"]", 12345678901234567890.0]',
    '[\n  "{,:\\"]",\n  12345678901234567890.0\n]',
  ],
  ['white space', ' \n', ''],
  ['broken JSON', '}}{"a":"', undefined],
  ['two records', '{}\n{}', undefined],
  ['a text over the cap', JSON.stringify(Array(250_000).fill(1)), undefined],
])('prints %s', (_, text, printed) => expect(prettyPrintJson(text)).toBe(printed));

test('deep containers start collapsed, and a collapsed line hides everything up to its closing line', () => {
  const model = buildJsonFoldModel('[[[[[1,[2]],"x["]]]]')!;
  const shown = (collapsed: ReadonlySet<number>) =>
    visibleJsonLines(model, collapsed).map(({ text }) => text.trim());
  expect(shown(model.defaultCollapsed).join(' ')).toBe('[ [ [ [ [ "x[" ] ] ] ]');
  expect(model.lines[4]?.collapsedText?.trim()).toBe('[ … ],');
  expect(shown(new Set([1]))).toEqual(['[', '[', ']']);
  expect(revealJsonLine(model, new Set([1, 4, 6]), 6)).toEqual(new Set([6]));
});

test.each([
  ['halvet://~/sessions/s1/messages.jsonl', false, true],
  ['HALVET://user/lin/sessions/s1/history/messages.jsonl', false, true],
  ['halvet://~/sessions/s1/messages.jsonl', true, false],
  ['halvet://~/sessions/messages.jsonl', false, false],
  ['halvet://~/sessions/../messages.jsonl', false, false],
  ['halvet://resources/sessions/s1/messages.jsonl', false, false],
])('%s (truncated: %s) is a session record: %s', (path, truncated, expected) => {
  expect(isSessionMessagesFile({ path, part: truncated ? {} : undefined, fileName: 'messages.jsonl' })).toBe(
    expected,
  );
});

test.each([
  [{ content: 'a', parts: [{ type: 'text', text: 'a' }] }, 'a'],
  [{ content: 'a', parts: [{ type: 'text', text: 'b' }] }, undefined],
  [
    { parts: [{ type: 'tool', tool_name: 'ls', toolStatus: 'ok', tool_output: [1] }, { type: 'tool' }] },
    'ls · ok\n[\n  1\n]\n\ntool',
  ],
  [
    { parts: [{ type: 'context', uri: 'u', context_type: 'skill' }] },
    'type: context\nuri: u\ncontext_type: skill',
  ],
  [{ parts: [{ type: 'image_url', image_url: { url: ' ' } }] }, undefined],
  [{ content: 'a', parts: [{ type: 'audio' }] }, undefined],
  [{ content: 'a', role: ' ' }, undefined],
])('the message %j reads %j; a bad one gives up the whole file', (message, content) => {
  const text = `{"role":"user","content":"hi"}\r\n\n${JSON.stringify({ role: 'assistant', ...message })}`;
  const messages = parseSessionMessages(text);
  expect(messages?.map((each) => [each.id, each.content])).toEqual(
    content && [
      ['message-0', 'hi'],
      ['message-1', content],
    ],
  );
});
