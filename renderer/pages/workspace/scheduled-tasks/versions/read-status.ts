export type ReadStatus = 'ready' | 'loading' | 'error' | 'forbidden';

const ACCESS_DENIED_CODES = ['AccessDenied', 'Forbidden', 'ACCESS_DENIED'];

export function readStatusOf(error: Error | null, isPending: boolean): ReadStatus {
  if (!error) return isPending ? 'loading' : 'ready';
  const isDenied =
    ('code' in error && ACCESS_DENIED_CODES.includes(String(error.code))) ||
    ('status' in error && error.status === 403);
  return isDenied ? 'forbidden' : 'error';
}
