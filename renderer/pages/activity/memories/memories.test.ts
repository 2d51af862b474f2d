/*
 * Pins down how memory changes are classified, counted and labelled in both languages. The change
 * factory supplies an added item of the category 'events', so each case overrides only what it
 * tests.
 */
import type { MemoryCategory, MemoryCategoryCounts, MemoryChangeItem } from '@shared/memories';
import { expect, test } from 'vitest';
import { memoryCategoryOf } from './memory-categories';
import {
  changeFoldActionLabel,
  changePreviewName,
  formatChangeCounts,
  hasDiffDetails,
  summarizeMemoryChanges,
} from './memory-changes';

const change = (own: Partial<MemoryChangeItem>): MemoryChangeItem => ({
  uri: 'halvet://~/memories/events/a.md',
  op: 'add',
  memoryCategory: 'events',
  fileName: 'a.md',
  directory: '',
  summary: '',
  ...own,
});

// The first address needs lower-casing to match, and the second is a profile outside any memories
// folder. The file soul.md matches no rule, so it is 'other' unless the record itself names the
// category.
test.each<[string, MemoryCategory | undefined, MemoryCategory]>([
  ['halvet://~/Memories/Profile.md', undefined, 'profile'],
  ['halvet://~/peers/p/profile.md', undefined, 'profile'],
  ['halvet://~/memories/cases/a.md', undefined, 'cases'],
  ['halvet://~/memories/soul.md', undefined, 'other'],
  ['halvet://~/memories/soul.md', 'soul', 'soul'],
])('%s of the category %s is shown as %s', (uri, memoryCategory, expected) =>
  expect(memoryCategoryOf({ uri, memoryCategory })).toBe(expected),
);

// Zero updates are still printed, whereas the deletions disappear when there are none.
test.each<[string, MemoryChangeItem['op'][], string, string]>([
  [
    'one of each',
    ['add', 'update', 'delete'],
    '+1 新增 / ~1 修改 / -1 删除',
    '+1 added / ~1 updated / -1 deleted',
  ],
  ['additions', ['add', 'add'], '+2 新增 / ~0 修改', '+2 added / ~0 updated'],
])('the counts of %s', (_, ops, chinese, english) => {
  const summary = summarizeMemoryChanges(ops.map((op) => change({ op })));
  expect(formatChangeCounts(summary, 'zh-CN')).toBe(chinese);
  expect(formatChangeCounts(summary, 'en-US')).toBe(english);
});

test('counts that came with a commit hold, category by category, in the order of display', () => {
  const changes = [change({}), change({ memoryCategory: 'profile' }), change({ memoryCategory: 'cases' })];
  // The given 5 replaces the single counted event, and the given 0 hides cases although one change
  // belongs there. Profile has no given count, so it is counted from the changes. It comes first
  // in the result even though the changes begin with an event.
  const given: MemoryCategoryCounts = { events: 5, cases: 0 };
  expect(summarizeMemoryChanges(changes, given).categoryCounts).toEqual([
    { cat: 'profile', count: 1 },
    { cat: 'events', count: 5 },
  ]);
});

// The spaces around the first name are trimmed. An empty first name gives an empty preview and
// does not move on to 'b.md', while the action label still counts both changes.
test.each([
  ['one change', [' a.md '], 'a.md', '展开变更明细 ▾'],
  ['several', ['a.md', 'b.md'], 'a.md 等', '展开全部 2 项 ▾'],
  ['a first one without a name', ['', 'b.md'], '', '展开全部 2 项 ▾'],
])('the folded line of %s', (_, names, preview, action) => {
  const changes = names.map((fileName) => change({ fileName }));
  expect(changePreviewName(changes, 'zh-CN')).toBe(preview);
  expect(changeFoldActionLabel(changes.length, false, 'zh-CN')).toBe(action);
});

// A diff equal to the summary counts as having nothing more to tell.
test.each([
  ['no preview', undefined, false],
  ['a preview that only repeats the summary', 'same', false],
  ['more to tell', 'before and after', true],
])('a change with %s', (_, diffPreview, expected) =>
  expect(hasDiffDetails(change({ summary: 'same', diffPreview }))).toBe(expected),
);
