import { expect, test } from 'vitest';
import { toIsoTimestamp } from './log-times';

test.each([
  [1_700_000_000, '2023-11-14T22:13:20.000Z'],
  [1_700_000_000_000, '2023-11-14T22:13:20.000Z'],
  ['2023-11-14T23:13:20+01:00', '2023-11-14T22:13:20.000Z'],
  ['2023-11-14', '2023-11-14T00:00:00.000Z'],
  [' some day ', 'some day'],
  ['  ', 'before'],
  [0, 'before'],
  [9e15, 'before'],
  [null, 'before'],
])('%j is %s', (raw, time) => expect(toIsoTimestamp(raw, 'before')).toBe(time));
