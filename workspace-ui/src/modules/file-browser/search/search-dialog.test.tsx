/*
 * Tests the search dialog from the outside: a scripted client supplies the answers, and the tests
 * type, press keys and click as a user would. They check the requests sent, the texts shown, the
 * resource opened and the analytics events. `openSearch` renders a fresh dialog for each test and
 * returns these records along with the keyboard helpers. Texts are looked up in Chinese, the
 * language of the default labels.
 */
import { act, fireEvent, screen } from '@testing-library/react';
import type { AnalyticsEvent } from '@workspace-ui/analytics/analytics-emitter';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { scriptedClient } from '@workspace-ui/testing/scripted-client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mergeBrowserLabels } from '../texts/browser-labels';
import { SearchDialog } from './search-dialog';

function openSearch(answer: () => unknown) {
  const { fetch, requests } = scriptedClient(answer);
  const onOpenResource = vi.fn();
  const events: AnalyticsEvent[] = [];
  const dialog = (
    <SearchDialog
      open
      text={mergeBrowserLabels()}
      advancedOpen={false}
      onToggleAdvanced={() => {}}
      onClose={() => {}}
      onOpenResource={onOpenResource}
    />
  );
  renderInProvider(dialog, { fetch, analytics: { onEvent: (event) => events.push(event) } });
  const field = screen.getByRole('combobox', { name: '搜索文件和内容' });
  return {
    requests,
    events,
    onOpenResource,
    // Sets the whole value at once, so each call passes the complete text so far, not just the
    // added letter.
    type: (value: string) => fireEvent.change(field, { target: { value } }),
    press: (key: string) => fireEvent.keyDown(field, { key }),
  };
}

test('the request goes out 400 ms after the last key', async () => {
  // Must come before the dialog renders and sets timers, or the clock below wouldn't control them.
  // The cleanup runs even when the test fails, so later tests get real timers back.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { type, requests } = openSearch(() => ({}));
  for (const text of ['c', 'co', 'com']) {
    type(text);
    // Three waits of 399 ms make 1197 ms without a request, which shows that each key restarts the
    // delay. The single millisecond further down completes 400 ms after `com`.
    await act(() => vi.advanceTimersByTimeAsync(399));
  }
  expect(requests).toEqual([]);
  await act(() => vi.advanceTimersByTimeAsync(1));
  await vi.waitFor(() => expect(requests).toMatchObject([{ body: { query: 'com' } }]));
});

test('a refused pattern is explained, Enter retries, and ArrowUp wraps to the last hit', async () => {
  const error = { code: 'INVALID_ARGUMENT', message: 'Invalid regex: nothing to repeat' };
  // Taken in order: the first search is refused, and the retry gets two hits.
  const answers = [
    Response.json({ status: 'error', error }),
    { matches: [{ uri: 'halvet://a' }, { uri: 'halvet://b', line: 7 }] },
  ];
  const { type, press, onOpenResource } = openSearch(() => answers.shift());
  fireEvent.click(screen.getByRole('combobox', { name: '搜索模式：find' }));
  fireEvent.click(await screen.findByText('grep'));
  type('*');
  await screen.findByText(/^正则表达式无效/, {}, { timeout: 10_000 });

  // The text hasn't changed, so it is Enter that sends the second request.
  press('Enter');
  await screen.findByText('halvet://b');
  press('ArrowUp');
  press('Enter');
  expect(onOpenResource).toHaveBeenCalledWith('halvet://b', { anchor: 'line=7' });
});

const twentyHits = Array.from({ length: 20 }, (_, index) => ({ uri: `halvet://${index}` }));

// Each row holds a mode, a raw answer and the notes expected for it. One match with
// `limit_reached` must read as `1+`, since the true count is unknown.
test.each([
  ['find', { resources: twentyHits }, ['最相关的 20 条结果・']],
  [
    'grep',
    { matches: [{ uri: 'halvet://a' }], limit_reached: true },
    ['检索到 1+ 条结果・', /^还有更多结果/],
  ],
  ['grep', { matches: [], candidate_limit_reached: true }, [/^只搜索了部分文件/]],
])('a cut-off %s says so', async (mode, result, expected) => {
  const { type } = openSearch(() => result);
  fireEvent.click(screen.getByRole('combobox', { name: '搜索模式：find' }));
  // A mode's name can appear more than once, as `find` is also the current mode, so the last match
  // is clicked.
  fireEvent.click((await screen.findAllByText(mode)).at(-1)!);
  type('x');
  for (const text of expected) await screen.findByText(text);
  // Matters most for the last row: it has no matches, but only some files were searched, so a flat
  // "nothing found" would be wrong.
  expect(screen.queryByText('没有匹配的资源')).toBeNull();
});

test("the analytics count a search and its hits, and never see the user's words or files", async () => {
  const { type, press, events } = openSearch(() => ({ resources: [{ uri: 'halvet://resources/salaries' }] }));
  type('salaries');
  await screen.findByRole('option');
  press('Enter');
  // With the `_show` events removed, the comparison covers the exact sequence: `toMatchObject`
  // also fails on an array of another length.
  const actions = events.filter(({ name }) => !name.endsWith('_show'));
  expect(actions).toMatchObject([
    { name: 'quorindale_file_browser_search_submit', params: { mode: 'find', has_filters: false } },
    { name: 'quorindale_file_browser_search_success', params: { result_count: 1 } },
    { name: 'quorindale_file_browser_search_result_select' },
  ]);
  // Searches all events, `_show` included. The word is both the query and part of the hit's URI,
  // so one check covers both.
  expect(JSON.stringify(events)).not.toContain('salaries');
});
