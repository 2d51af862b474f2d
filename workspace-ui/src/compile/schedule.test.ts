/*
 * Checks how a stored schedule becomes a form draft, how an edited draft is written back, and how
 * a change of mode treats the time and the weekday. The tables call `readSchedule` and
 * `writeSchedule` directly, and the last test chains `withMode` calls.
 */
import type { CompileSchedule } from '@workspace-ui/server/compile-records';
import { expect, test } from 'vitest';
import { readSchedule, type ScheduleDraft, withMode, writeSchedule } from './schedule';

/**
 * Weekdays count from Monday as 1, so 5 is Friday, and the draft spells this time as "09:30".
 */
const FRIDAY = { frequency: 'weekly', weekday: 5, hour: 9, minute: 30 };

// An absent minute reads as 0 and an absent weekday as 1. An unreadable schedule gives no draft
// while it runs, but a paused one still opens as mode `none`.
test.each<[string, boolean, CompileSchedule | null, ScheduleDraft | undefined]>([
  ['without a minute', true, { frequency: 'daily', hour: 9 }, { mode: 'daily', time: '09:00' }],
  [
    'without a weekday',
    true,
    { frequency: 'weekly', hour: 9 },
    { mode: 'weekly', time: '09:00', weekday: 1 },
  ],
  ['that is paused', false, FRIDAY, { mode: 'none', time: '09:30', weekday: 5 }],
  ['of another kind', true, { frequency: 'monthly', hour: 9 }, undefined],
  ['of another kind that is paused', false, { frequency: 'monthly', hour: 9 }, { mode: 'none' }],
  ['at an impossible time', true, { frequency: 'daily', hour: 24 }, undefined],
])('a schedule %s is read', (_, autoUpdate, schedule, draft) => {
  expect(readSchedule({ autoUpdate, schedule })).toEqual(draft);
});

// The columns are whether it ran before, the stored schedule, the draft, and then the two expected
// results. Mode `none` clears a running schedule to null but leaves a paused one stored, so it can
// be resumed later. The `zone` field survives only because an unchanged schedule is returned as it
// was stored.
test.each<[string, boolean, CompileSchedule, ScheduleDraft, boolean, CompileSchedule | null]>([
  ['resumed', false, FRIDAY, { mode: 'weekly', time: '09:30', weekday: 5 }, true, FRIDAY],
  ['left paused', false, FRIDAY, { mode: 'none' }, false, FRIDAY],
  ['switched off', true, FRIDAY, { mode: 'none', time: '09:30', weekday: 5 }, false, null],
  [
    'left as it was, with a field that no form knows',
    true,
    { frequency: 'daily', hour: 9, zone: 'x' } as CompileSchedule,
    { mode: 'daily', time: '09:00' },
    true,
    { frequency: 'daily', hour: 9, zone: 'x' } as CompileSchedule,
  ],
  [
    'changed',
    true,
    FRIDAY,
    { mode: 'daily', time: '08:05', weekday: 5 },
    true,
    { frequency: 'daily', hour: 8, minute: 5 },
  ],
])('a schedule that is %s', (_, wasRunning, stored, draft, autoUpdate, schedule) => {
  expect(writeSchedule(draft, { autoUpdate: wasRunning, schedule: stored })).toEqual({
    autoUpdate,
    schedule,
  });
});

test('switching a draft off and on keeps its time and weekday, and a first time is random', () => {
  const draft: ScheduleDraft = { mode: 'weekly', time: '07:05', weekday: 3 };
  expect(withMode(withMode(draft, 'none'), 'weekly')).toEqual(draft);
  // The random time can't be predicted, so only its form is checked; the weekday falls back to 1.
  expect(withMode({ mode: 'none' }, 'weekly')).toEqual({
    mode: 'weekly',
    time: expect.stringMatching(/^\d\d:\d\d$/),
    weekday: 1,
  });
});
