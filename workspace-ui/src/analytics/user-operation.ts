import { isPlainObject } from '@ui-base/records/plain-object';

/** Ties the events of one user action together: the id at its start, both values at its end. */
export function startOperationTimer() {
  const operation_id = crypto.randomUUID();
  const start = performance.now();
  return { operation_id, finish: () => ({ operation_id, duration_ms: performance.now() - start }) };
}

export type ErrorCategory = 'permission' | 'network' | 'http' | 'business' | 'unknown';

export function errorCategory(error: unknown): ErrorCategory {
  if (!isPlainObject(error)) return 'unknown';
  const { name, code, statusCode } = error;
  if (name === 'NotAllowedError') return 'permission';
  if (code === 'NETWORK_ERROR') return 'network';
  if (Number(statusCode) >= 400) return 'http';
  return typeof code === 'string' ? 'business' : 'unknown';
}
