import { useState } from 'react';

export function isShallowEqual<T extends object>(a: T, b: T): boolean {
  if (a === b) return true;
  const keys = Object.keys(a) as (keyof T)[];
  return keys.length === Object.keys(b).length && keys.every((key) => Object.is(a[key], b[key]));
}

/** Returns the earlier value for as long as the new one equals it, so that memoised children don't render. */
export function useShallowStable<T extends object>(
  value: T,
  isEqual: (a: T, b: T) => boolean = isShallowEqual,
): T {
  const [held] = useState({ value });
  if (held.value !== value && !isEqual(held.value, value)) held.value = value;
  return held.value;
}
