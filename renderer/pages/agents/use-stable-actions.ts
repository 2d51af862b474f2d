import { useLayoutEffect, useRef, useState } from 'react';

/**
 * The same functions for as long as the component lives; each does what the latest one given would do.
 * Long lists are then drawn again only where their data changes.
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
