import type { QueryState } from '@tanstack/react-query';
import { clamp } from '@ui-base/numbers/clamp';
import { COMPILE_REFRESH_MS } from './query-keys';

const MAX_DOUBLINGS = 2;

/** The time until a list or an active run is read again: 30 s, growing to 60 and 120 s while the reads fail. */
export const backOffInterval = (failuresInARow: number): number =>
  COMPILE_REFRESH_MS * 2 ** clamp(failuresInARow - 1, 0, MAX_DOUBLINGS);

export function pollInterval({
  status,
  errorUpdateCount,
}: Pick<QueryState, 'status' | 'errorUpdateCount'>): number {
  return backOffInterval(status === 'error' ? errorUpdateCount : 0);
}
