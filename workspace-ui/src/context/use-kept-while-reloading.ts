import { useState } from 'react';
import type { RequestState } from './use-request-state';

/** Keeps a request's last data on screen while it loads again for the same `subject`. */
export function useKeptWhileReloading<T>(query: RequestState<T>, subject: unknown): RequestState<T> {
  const [settled, setSettled] = useState<{ subject: unknown; data?: T }>({ subject });
  if (!query.loading && settled.data !== query.data) setSettled({ subject, data: query.data });
  return query.loading && settled.subject === subject ? { ...query, data: settled.data } : query;
}
