/*
 * Tests the scope selector through the DOM as a user meets it: opening the panel, moving by
 * keyboard, choosing, the busy state, the messages for an empty or failed list, and the panel's
 * position. Most cases render a level built by `selector`, whose defaults a case replaces as
 * needed. The last test renders the keyword highlighter on its own.
 */
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { AnalyticsProvider } from '@workspace-ui/analytics/analytics-context';
import { afterEach, expect, test, vi } from 'vitest';
import { KeywordHighlight } from './keyword-highlight';
import type { ScopeSelectorProps } from './scope-option';
import { ScopeSelector } from './scope-selector';

afterEach(() => {
  cleanup();
  // Puts back the `Element` and `HTMLElement` prototype methods that the position test replaces;
  // otherwise later tests would measure the fake sizes.
  vi.restoreAllMocks();
});

/**
 * Option 0 is disabled, so `options(4)` leaves Accounts 1 to 3 to choose from.
 */
const options = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ id: `${i}`, label: `Account ${i}`, disabled: i === 0 }));

/**
 * `own` replaces whole props, not parts of them: a case that passes `state` must repeat `visible:
 * true` if it needs the panel open.
 */
const selector = (own: Partial<ScopeSelectorProps> = {}) => (
  <ScopeSelector
    kind="selectable"
    identity={{ ariaLabel: 'Switch account' }}
    data={{ options: options(4), selectedId: '2' }}
    {...own}
  />
);
/**
 * An input has no text content, so an empty string in the expectations below means that the focus
 * is in the search box.
 */
const focused = () => document.activeElement?.textContent;

test('the arrow keys go round the options that can be chosen', async () => {
  const user = userEvent.setup();
  render(selector({ data: { options: options(12) }, actions: { onSearchKeywordChange: () => {} } }));
  await user.tab();
  await user.keyboard('{ArrowDown}');
  const search = screen.getByRole('searchbox');
  expect(document.activeElement).toBe(search);

  // End leaves the focus in the search box, but moves to the last option once an option has the
  // focus. Account 0 is disabled, so going up from Account 1 wraps to Account 11, and going down
  // from there returns to Account 1.
  const path: [string, string | undefined][] = [
    ['{End}', ''],
    ['{ArrowDown}', 'Account 1'],
    ['{ArrowUp}', 'Account 11'],
    ['{ArrowDown}', 'Account 1'],
    ['{End}', 'Account 11'],
    ['{Home}', 'Account 1'],
  ];
  for (const [key, expected] of path) {
    await user.keyboard(key);
    expect([key, focused()]).toEqual([key, expected]);
  }
  // From the search box, going up enters the list at its end.
  search.focus();
  await user.keyboard('{ArrowUp}');
  expect(focused()).toBe('Account 11');
});

test('a choice is reported once, closes the panel and restores the focus', async () => {
  const user = userEvent.setup();
  const onEvent = vi.fn();
  const onSelect = vi.fn();
  render(
    <AnalyticsProvider analytics={{ onEvent }}>{selector({ actions: { onSelect } })}</AnalyticsProvider>,
  );
  const trigger = screen.getByRole('button', { name: 'Switch account：Account 2' });
  await user.click(trigger);
  expect(focused()).toBe('Account 2');
  await user.keyboard('{ArrowDown}{Enter}');
  expect(onSelect).toHaveBeenCalledExactlyOnceWith({ id: '3', label: 'Account 3', disabled: false });
  // The expected name carries a prefix that the selector itself does not pass to `emit`.
  expect(onEvent.mock.calls.map(([{ name }]) => name)).toEqual(['quorindale_scope_switcher_option_select']);
  expect([screen.queryByRole('dialog'), document.activeElement]).toEqual([null, trigger]);
});

test('while a choice is carried out there is no other', async () => {
  const user = userEvent.setup();
  const onSelect = vi.fn();
  render(selector({ state: { visible: true, busy: true }, actions: { onSelect } }));
  // Account 1 is enabled in the data, so it is `busy` alone that stops this click.
  await user.click(screen.getByRole('option', { name: 'Account 1' }));
  expect(screen.getByRole('listbox').getAttribute('aria-busy')).toBe('true');
  expect(onSelect).not.toHaveBeenCalled();
});

test.each<[string, Partial<ScopeSelectorProps>, string]>([
  ['no options', {}, '暂无选项'],
  ['no match', { state: { visible: true, searchKeyword: 'x' } }, '没有匹配项'],
  ["no options, in the host's words", { labels: { empty: 'None saved' } }, 'None saved'],
  [
    "no match, in the host's words",
    { labels: { empty: 'None saved' }, state: { visible: true, searchKeyword: 'x' } },
    'None saved',
  ],
  ['a failure', { state: { visible: true, error: new Error('offline') } }, '选项加载失败'],
])('%s', (_, own, text) => {
  render(selector({ data: { options: [] }, state: { visible: true }, ...own }));
  screen.getByText(text);
});

test('a panel that would leave the window moves back into it', () => {
  // The panel measures 300 px on screen but 150 CSS px, a scale of 2. In a window 1024 px wide,
  // its left edge must go from 900 to 716, so the shift is -184 / 2 = -92px.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(900, 0, 300, 200));
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(150);
  render(selector({ state: { visible: true } }));
  // The panel is scaled to twice its CSS size.
  const shift = (innerWidth - 8 - 300 - 900) / 2;
  const { style } = screen.getByRole('dialog');
  expect(style.getPropertyValue('--kx-ui-scope-switcher-panel-shift')).toBe(`${shift}px`);
});

// The keyword is trimmed, matched without regard to case and taken literally, so brackets are not
// read as a pattern. A blank keyword marks nothing.
test.each([
  ['ab', 'Abc ab', ['Ab', 'ab']],
  [' (x) ', 'f(X)', ['(X)']],
  ['  ', 'a b', []],
])('the search %j marks its matches in %j', (keyword, text, matches) => {
  const { container } = render(<KeywordHighlight keyword={keyword} text={text} />);
  expect([...container.querySelectorAll('mark')].map(({ textContent }) => textContent)).toEqual(matches);
  // Marking must split the text without losing or adding a character.
  expect(container.textContent).toBe(text);
});
