/*
 * Tests the console through its rendered page: keyboard input, record ages, links, markdown and
 * copying. Editor supplies the state that the console leaves to its caller, and play and show
 * build on it, one for key sequences and one for a single record. Expected texts are the Chinese
 * defaults.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import { buildCommandList, commandGroupList } from '@workspace-ui/modules/console/catalogue/command-list';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CommandConsole } from './command-console';
import type { CommandConsoleProps } from './command-console-props';
import type { CommandContent } from './command-record';
import { prettyJson } from './results/pretty-json';

const commands = buildCommandList();
/**
 * Oldest first, so the first press of the up arrow recalls "/status" and the second "kx ses".
 */
const history = [{ command: 'kx ses' }, { command: '/status' }];

/**
 * Holds the text as a real caller would. The props are spread last, so a test can replace any
 * default, such as the records.
 */
function Editor(props: Partial<CommandConsoleProps>) {
  const [value, setValue] = useState('');
  return (
    <CommandConsole
      records={[]}
      value={value}
      onValueChange={setValue}
      commands={commands}
      commandGroups={commandGroupList()}
      history={history}
      {...props}
    />
  );
}

const KEYS: Record<string, string> = {
  '⇥': 'Tab',
  '␣': ' ',
  '↵': 'Enter',
  '↑': 'ArrowUp',
  '↓': 'ArrowDown',
  '⎋': 'Escape',
};

/** Plays a text in which each symbol of `KEYS` is that key. */
function play(keys: string) {
  // A keydown event in the test types nothing by itself, so play adds the character with a change
  // event, and only if the console didn't prevent the key. Named keys such as "Enter" are longer
  // than one character and never add text. The value is read afresh for each key, since the
  // console may have rewritten it.
  const onSubmit = vi.fn();
  renderInProvider(<Editor onSubmit={onSubmit} />);
  const input = screen.getByRole<HTMLTextAreaElement>('textbox');
  for (const symbol of keys) {
    const key = KEYS[symbol] ?? symbol;
    input.setSelectionRange(input.value.length, input.value.length);
    const isTyped = fireEvent.keyDown(input, { key }) && key.length === 1;
    if (isTyped) fireEvent.change(input, { target: { value: input.value + key } });
  }
  return { input, onSubmit };
}

// The history rows show that the draft survives: "draft↑↑↓↓" passes "/status", "kx ses" and
// "/status" and ends at "draft". In "x↑↑y↓" the edit ends the recall, so the down arrow changes
// nothing. With the palette open, as in "/↑↵", the arrows move the highlight instead.
test.each([
  ['k⇥', 'kx', false],
  ['k␣', 'kx ', false],
  ['k⇥⇥', 'kx', true],
  ['kx␣ses␣⇥↓↓↵', 'kx session list ', false],
  ['kx␣fi⇥', 'kx find ', false],
  ['kx␣session␣config␣s⇥', 'kx session config set ', false],
  ['kx␣find⇥', 'kx find', false],
  ['/↵', '/', true],
  ['/↑↵', 'kx clear ', false],
  ['/fi↵', 'kx find ', false],
  ['/list␣', 'kx ls ', false],
  ['/fi⎋', '/fi', false],
  ['/fi⎋n', '/fin', true],
  ['draft↑', '/status', false],
  ['draft↑↑↑', 'kx ses', false],
  ['↑↑␣', 'kx ses ', false],
  ['draft↑↑↓↓', 'draft', false],
  ['x↑↑y↓', 'kx sesy', false],
  ['a\nb↑', 'a\nb', false],
])('%j leaves %j in the input', (keys, text, isPaletteOpen) => {
  const { input, onSubmit } = play(keys);
  expect([input.value, document.querySelector('[role=listbox]') !== null]).toEqual([text, isPaletteOpen]);
  expect(onSubmit).not.toHaveBeenCalled();
});

// Key code 229 is what browsers report for a key that an input method is handling. Only the last
// of the four presses may submit, hence a single call.
test('Enter submits the trimmed line, unless it confirms composed text or comes with Shift', () => {
  const { input, onSubmit } = play('␣kx␣health␣');
  for (const press of [{ isComposing: true }, { keyCode: 229 }, { shiftKey: true }, {}])
    fireEvent.keyDown(input, { key: 'Enter', ...press });
  expect(onSubmit.mock.calls).toEqual([['kx health']]);
});

test('the age of a command grows while the console is left alone', () => {
  // The clock must be faked before the record takes its time and the console mounts, or the two
  // would run on different clocks. 300,000 ms are the five minutes expected below.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const record = { id: '1', command: 'kx ls', status: 'success', createdAtMs: Date.now() } as const;
  renderInProvider(<CommandConsole records={[record]} value="" />);
  screen.getByText('刚刚');
  act(() => vi.advanceTimersByTime(300_000));
  screen.getByText('5 分钟前');
});

test('the palette marks only the first occurrence of the keyword', () => {
  play('/s');
  // If the row had no parent, marks would be undefined and the length check would fail, so the
  // test can't pass on nothing.
  const marks = screen.getByTitle('列出会话').parentElement?.querySelectorAll('mark');
  expect(marks).toHaveLength(1);
});

function show(content: CommandContent) {
  const onOpenUri = vi.fn();
  renderInProvider(
    <Editor records={[{ id: '1', command: 'report', status: 'success', content }]} onOpenUri={onOpenUri} />,
  );
  return onOpenUri;
}

test.each([
  ['prose', '见 halvet://a/b。 (halvet://c).', ['halvet://a/b', 'halvet://c']],
  [
    'JSON',
    String.raw`{"target_uri":"halvet://a b/\u4e2d","x":"halvet://c,d"}`,
    ['halvet://a b/中', 'halvet://c,d'],
  ],
])('links the URIs in %s', (_, text, uris) => {
  const onOpenUri = show({ variant: 'text', text });
  for (const link of screen.getAllByRole('link')) fireEvent.click(link);
  expect(onOpenUri.mock.calls.flat()).toEqual(uris);
});

test('markdown opens resources in the host, web links outside, and nothing else', async () => {
  const onOpenUri = show({
    variant: 'text',
    format: 'markdown',
    text: '# T\n\n[a](halvet://资源/a) https://example.com [b](javascript:alert(1)) <script>x</script>',
  });
  // The heading is awaited because the markdown isn't there right after the first render.
  await screen.findByRole('heading', {}, { timeout: 20_000 });
  const [resource, web, ...others] = screen.getAllByRole('link');
  // The listener works once, so the web link has to be clicked first: it stops that click from
  // navigating, and the resource click then runs without it.
  document.addEventListener('click', (event) => event.preventDefault(), { once: true });
  fireEvent.click(web!);
  fireEvent.click(resource!);
  expect(onOpenUri.mock.calls).toEqual([['halvet://资源/a']]);
  expect([web?.getAttribute('target'), others, document.querySelector('script')]).toEqual([
    '_blank',
    [],
    null,
  ]);
});

test('the copy button copies the JSON as it is laid out', async () => {
  // The mock resolves, so the button can reach its "copied" text, which the test awaits before it
  // looks at the call.
  const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  show({ variant: 'text', text: '{"a":1.0}' });
  fireEvent.click(screen.getByRole('button', { name: '复制' }));
  await screen.findAllByText('复制成功');
  expect(writeText).toHaveBeenCalledExactlyOnceWith('{\n  "a": 1.0\n}');
});

// Parsing and serialising again would fail here: 1.0 would become 1, and an object would put the
// key "1" before "2". The string holds a comma and braces to show that punctuation inside strings
// starts no new line.
test('JSON keeps its numbers, key order and empty values', () => {
  expect(prettyJson('{"2":1.0,"1":[ ],"s":"a, {b}"}')).toBe('{\n  "2": 1.0,\n  "1": [],\n  "s": "a, {b}"\n}');
});
