import { useLayoutEffect, useRef, useState } from 'react';

/**
 * Returns stable functions that call the latest given ones, so that long lists re-render only when their data
 * changes.
 */
export function useStableActions<A extends { [K in keyof A]: (...args: never[]) => void }>(actions: A): A {
  const latest = useRef(actions);
  useLayoutEffect(() => {
    latest.current = actions;
  });
  const [stable] = useState(() => {
    const names = Object.keys(actions) as (keyof A)[];
    return Object.fromEntries(
      names.map((name) => [name, (...args: never[]) => latest.current[name](...args)]),
    ) as A;
  });
  return stable;
}
