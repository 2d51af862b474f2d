import { type LockGuard, withLeaseLock } from './lease-lock';

/** Runs a task while no other window of this origin runs one of the same name. */
export async function withCrossTabLock<T>(
  name: string,
  signal: AbortSignal,
  task: (guard: LockGuard) => Promise<T>,
): Promise<T> {
  if (navigator.locks) return navigator.locks.request(name, { signal }, () => task(async (check) => check()));
  if (globalThis.indexedDB) return withLeaseLock(name, signal, task);
  throw new DOMException('Cross-tab coordination is unavailable', 'NotSupportedError');
}
