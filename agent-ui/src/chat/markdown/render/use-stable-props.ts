import { useLayoutEffect, useMemo, useRef } from 'react';

type Callbacks = Record<string, ((...parameters: unknown[]) => unknown) | undefined>;

/** Returns the earlier value for as long as the new one has the same entries, at any depth. */
export function useEqualValue<T>(value: T): T {
  const kept = useRef(value);
  if (!haveEqualEntries(kept.current, value)) kept.current = value;
  return kept.current;
}

/** Returns a record of stable functions that call the latest callbacks. */
export function useStableCallbacks<T extends object>(callbacks: T): T {
  const latest = useRef(callbacks as Callbacks);
  useLayoutEffect(() => {
    latest.current = callbacks as Callbacks;
  });
  const names = useEqualValue(Object.keys(callbacks).filter((name) => (callbacks as Callbacks)[name]));
  return useMemo(() => {
    const forward = (name: string) => [
      name,
      (...parameters: unknown[]) => latest.current[name]?.(...parameters),
    ];
    return Object.fromEntries(names.map(forward)) as T;
  }, [names]);
}

function haveEqualEntries(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!isData(a) || !isData(b)) return false;
  const names = Object.keys(a);
  return (
    names.length === Object.keys(b).length &&
    names.every((name) => name in b && haveEqualEntries(a[name], b[name]))
  );
}

/** React elements and memoised components are plain objects too, but only their identity counts. */
function isData(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null || '$$typeof' in value) return false;
  return Array.isArray(value) || Object.getPrototypeOf(value) === Object.prototype;
}
