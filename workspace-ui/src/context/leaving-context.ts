import { createContext, useContext, useEffect } from 'react';

/** Adds work that has to end before the connection or the scope changes. Returns a function that removes it. */
export type AddLeavingWork = (finish: () => Promise<unknown>) => () => void;

/** The host gives this work a few seconds. */
export const LeavingContext = createContext<AddLeavingWork>(() => () => {});

/** `finish` must be stable. */
export function useLeavingWork(finish: () => Promise<unknown>): void {
  const add = useContext(LeavingContext);
  useEffect(() => add(finish), [add, finish]);
}
