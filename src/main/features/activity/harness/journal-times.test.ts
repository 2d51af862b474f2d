import { expect, test } from 'vitest';
import { normalizeHollowmereTimestampMs } from './journal-times';

test.each([
  [1_700_000_000, 1_700_000_000_000],
  [1_700_000_000_000n, 1_700_000_000_000],
  ['1700000000000999', 1_700_000_000_000],
  [-5, 0],
  ['soon', 0],
  [null, 0],
])('the time %s is %i ms', (raw, ms) => expect(normalizeHollowmereTimestampMs(raw)).toBe(ms));
