import { expect, test } from 'vitest';
import { nextSlot } from './schedule';

const nine = { hour: 9, minute: 30 };

// 2026-03-04 is a Wednesday; 09:30 in Beijing is 01:30 in UTC.
test.each([
  [
    'later on the same day',
    { frequency: 'daily', ...nine },
    '2026-03-04T01:29:00Z',
    '2026-03-04T01:30:00.000Z',
  ],
  [
    'on the next day when it is that minute',
    { frequency: 'daily', ...nine },
    '2026-03-04T01:30:00Z',
    '2026-03-05T01:30:00.000Z',
  ],
  [
    'on the day that Beijing already has',
    { frequency: 'daily', hour: 1, minute: 0 },
    '2026-03-04T16:30:00Z',
    '2026-03-04T17:00:00.000Z',
  ],
  [
    'on the coming Sunday',
    { frequency: 'weekly', ...nine, weekday: 7 },
    '2026-03-04T01:00:00Z',
    '2026-03-08T01:30:00.000Z',
  ],
] as const)('A task runs next %s', (_, schedule, now, expected) => {
  expect(nextSlot(schedule, Date.parse(now)).toISOString()).toBe(expected);
});
