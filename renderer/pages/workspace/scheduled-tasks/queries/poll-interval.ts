import type { QueryState } from '@tanstack/react-query';
import { COMPILE_REFRESH_MS } from './query-keys';

const MAX_DOUBLINGS = 2;

/** The time until an active run is read again: 30 s, growing to 60 and 120 s while the reads fail. */
export function pollInterval({
  status,
  errorUpdateCount,
}: Pick<QueryState, 'status' | 'errorUpdateCount'>): number {
  const doublings = status === 'error' ? Math.min(errorUpdateCount - 1, MAX_DOUBLINGS) : 0;
  return COMPILE_REFRESH_MS * 2 ** doublings;
}
