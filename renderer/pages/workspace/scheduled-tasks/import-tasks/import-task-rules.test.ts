/*
 * Checks the rules behind the import task table without rendering it: interval labels and
 * conversions, server times, sorting and row texts. fillPlaceholders serves as the translate
 * function, so the expected texts are the Chinese defaults.
 */
import { expect, test } from 'vitest';
import { fillPlaceholders } from '../model/translate';
import { importTask } from '../testing/compile-fixtures';
import { newestFirst, toImportTaskRow } from './import-task-row';
import { parseServerTimestamp } from './server-time';
import {
  splitSyncInterval,
  stepSyncInterval,
  toSyncIntervalMinutes,
  withSyncIntervalUnit,
} from './sync-interval';

// The largest unit that divides the interval evenly is expected: 1500 minutes are no whole number
// of days but exactly 25 hours. The last two rows show that a missing or zero interval opens the
// editor at 1 day.
test.each([
  [2880, '同步周期 2 天', '2', 'day'],
  [1500, '同步周期 25 小时', '25', 'hour'],
  [90, '同步周期 90 分钟', '90', 'minute'],
  [0, '已开启', '1', 'day'],
  [undefined, '已开启', '1', 'day'],
])('an interval of %s minutes is labelled %s and opens as %s %s', (watchInterval, label, value, unit) => {
  expect(toImportTaskRow(importTask({ watchInterval }), fillPlaceholders).syncLabel).toBe(label);
  expect(splitSyncInterval(watchInterval)).toEqual({ value, unit });
});

// Results stay between 1 and 2000: 1 can't go lower, and 5000 comes down to 2000 even on a step
// up. An empty field steps to 1.
test.each([
  ['12', 1, '13'],
  ['1', -1, '1'],
  ['5000', 1, '2000'],
  ['1.5', 1, '2'],
  ['', 1, '1'],
])('a step from "%s" days by %i leads to %s', (value, step, next) =>
  expect(stepSyncInterval({ value, unit: 'day' }, step)).toBe(next),
);

test('another unit caps the value without converting it', () => {
  expect(withSyncIntervalUnit({ value: '3000', unit: 'minute' }, 'day').value).toBe('2000');
  expect(withSyncIntervalUnit({ value: '5', unit: 'day' }, 'minute').value).toBe('5');
});

// The limit applies to the duration and not to the number: 48000 hours are 2000 days, or 2,880,000
// minutes, and pass, while 2001 days don't.
test.each([
  ['48000', 'hour', 2_880_000],
  ['2001', 'day', undefined],
  ['0.5', 'hour', undefined],
  ['', 'minute', undefined],
] as const)('"%s" in the unit %s is %s minutes', (value, unit, minutes) =>
  expect(toSyncIntervalMinutes(value, unit)).toBe(minutes),
);

// A time without an offset counts as UTC. With +08:00, eight o'clock becomes midnight UTC, and the
// spaces around the text don't matter. Months in Date.UTC start at 0, so 2 is March.
test.each([
  ['2026-03-01T08:00:00', Date.UTC(2026, 2, 1, 8)],
  [' 2026-03-01T08:00:00+08:00 ', Date.UTC(2026, 2, 1, 0)],
  ['soon', undefined],
])('the server time "%s" is parsed', (text, time) => expect(parseServerTimestamp(text)).toBe(time));

// The offset makes b 01:00 UTC, which is earlier than d at 02:00 although its clock time is later.
// An unreadable time and a missing one rank equally.
test('tasks are sorted newest first, and those without a time keep their order at the end', () => {
  const times = { a: 'soon', b: '2026-03-01T09:00:00+08:00', c: undefined, d: '2026-03-01T02:00:00' };
  const tasks = Object.entries(times).map(([name, createdAt]) => importTask({ name, createdAt }));
  expect(newestFirst(tasks).map(({ name }) => name)).toEqual(['d', 'b', 'a', 'c']);
});

test('a row shows unknown values as they are, and missing ones as a dash', () => {
  const task = importTask({
    name: ' ',
    sourceType: 's3',
    createdAt: ' soon ',
    targetUri: '',
    isActive: false,
  });
  expect(toImportTaskRow(task, fillPlaceholders)).toMatchObject({
    name: '-',
    sourceLabel: 's3',
    createdAt: 'soon',
    lastExecutionTime: '-',
    quorindalePath: '-',
    syncLabel: '未开启',
  });
});
