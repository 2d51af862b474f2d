/*
 * Tests the breadcrumb and a single level's panel through the DOM: when a list gets its search
 * box, how a failure looks, how panels take turns and when the next page is requested. The levels
 * are built from a shared default with three options, and a test overrides only what it is about.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, test, vi } from 'vitest';
import { ScopeBreadcrumb } from './scope-breadcrumb';
import type { ScopeLevelConfig } from './scope-level';
import { ScopeLevelPanel } from './scope-level-panel';

afterEach(cleanup);

const options = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ label: `Option ${i}`, value: `${i}` }));

/**
 * Each call creates new mocks, so two levels in one test count their calls separately.
 */
const level = (own: Partial<ScopeLevelConfig> = {}): ScopeLevelConfig => ({
  title: 'Space',
  value: '0',
  options: options(3),
  keyword: '',
  onKeywordChange: vi.fn(),
  onSelect: vi.fn(),
  ...own,
});

test.each<[string, Partial<ScopeLevelConfig>, boolean]>([
  ['ten options', { options: options(10) }, false],
  ['eleven options', { options: options(11) }, true],
  ['ten of forty options', { options: options(10), total: 40 }, true],
  ['two options and a search text', { options: options(2), keyword: 'o' }, true],
  ['two options and a blank search text', { options: options(2), keyword: ' ' }, false],
])('whether a list can be searched: %s', (_, own, hasSearch) => {
  // The limit of ten applies to the total where there is one, so ten loaded of forty still get a
  // search box. A search text that isn't blank keeps the box even above a short result.
  render(<ScopeLevelPanel {...level(own)} />);
  expect(screen.queryByRole('textbox') !== null).toBe(hasSearch);
});

/**
 * Has no options of its own, so the default ones stay in place unless a row replaces them.
 */
const failed = { isError: true, errorLabel: 'Unable to load', retryLabel: 'Retry', onRetry: () => {} };

test.each<[string, Partial<ScopeLevelConfig>, { list: boolean; words: boolean }]>([
  ['alone', { ...failed, options: [] }, { list: false, words: true }],
  ['below the options that are there', failed, { list: true, words: true }],
  ['as a button without words', { ...failed, errorLabel: '' }, { list: true, words: false }],
])('a failure shows %s', (_, own, expected) => {
  render(<ScopeLevelPanel {...level(own)} />);
  screen.getByRole('button', { name: 'Retry' });
  expect({
    list: screen.queryByRole('listbox') !== null,
    words: screen.queryByText('Unable to load') !== null,
  }).toEqual(expected);
});

test('one panel is open at a time, and each forgets its search when it closes', async () => {
  const user = userEvent.setup();
  const library = level({ title: 'Library' });
  const space = level();
  render(
    <ScopeBreadcrumb library={library} space={space} user={level({ title: 'User', isDisabled: true })} />,
  );
  await user.tab();
  await user.keyboard('{Enter}');
  screen.getByRole('dialog', { name: 'Library' });

  // By keyboard there is no press outside that would close the first panel.
  screen.getByRole('button', { name: 'Space 0' }).focus();
  await user.keyboard('{Enter}');
  // The query throws if it finds two dialogs, so this also proves that the first panel has closed.
  expect(screen.getByRole('dialog').getAttribute('aria-label')).toBe('Space');
  // Exactly once, because the breadcrumb clears the search of the panel it replaces and that panel
  // must not clear it again.
  expect(library.onKeywordChange).toHaveBeenCalledExactlyOnceWith('');

  await user.click(screen.getByRole('option', { name: 'Option 2' }));
  expect(space.onSelect).toHaveBeenCalledExactlyOnceWith('2');
  expect(space.onKeywordChange).toHaveBeenCalledExactlyOnceWith('');
  expect(screen.queryByRole('dialog')).toBeNull();
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Space 0' }));
});

test('an option that is closed to the user says why, and stays closed', async () => {
  const user = userEvent.setup();
  const onSelect = vi.fn();
  const closed = { label: 'Guests', value: 'guests', disabled: true, disabledReason: 'No access' };
  render(<ScopeLevelPanel {...level({ options: [closed], onSelect })} />);
  // Tab reaches the option although it is disabled, because it has a reason to show.
  await user.tab();
  await user.keyboard('{Enter}');
  await screen.findByText('No access');
  expect(onSelect).not.toHaveBeenCalled();
});

test('the end of the list asks for one page at a time', async () => {
  // Finishes the page request in progress. The mock below replaces it on each call.
  let arrive = () => {};
  const onLoadMore = vi.fn(() => new Promise<void>((resolve) => (arrive = resolve)));
  render(<ScopeLevelPanel {...level({ hasNextPage: true, onLoadMore })} />);
  const list = screen.getByRole('listbox');
  const scrollTo = async (scrollTop: number) => {
    // The distance to the end is 500 - 200 - scrollTop, so 275 leaves 25 pixels and 276 leaves 24,
    // the largest distance that still loads.
    const position = { scrollHeight: 500, clientHeight: 200, scrollTop };
    for (const [name, value] of Object.entries(position))
      Object.defineProperty(list, name, { value, configurable: true });
    fireEvent.scroll(list);
    // The list starts its request from a timer, so let that timer run before anything is checked.
    await new Promise((resolve) => setTimeout(resolve));
  };
  await scrollTo(275);
  expect(onLoadMore).not.toHaveBeenCalled();
  await scrollTo(276);
  await scrollTo(300);
  expect(onLoadMore).toHaveBeenCalledOnce();
  arrive();
  // This scroll event fires before the code waiting for the resolved promise has resumed, so it is
  // still ignored. The next one asks for the second page.
  await scrollTo(299);
  await scrollTo(300);
  expect(onLoadMore).toHaveBeenCalledTimes(2);
});
