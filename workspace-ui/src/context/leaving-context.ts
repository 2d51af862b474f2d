import { createContext, useContext, useEffect } from 'react';

export interface LeavingWork {
  /**
   * Ends the work. The host gives it a few seconds before the connection or the scope changes. If it resolves to
   * false, the user stays.
   */
  finish(): Promise<unknown>;
  /** Whether something would be lost if the window closed now. */
  isUnsaved?(): boolean;
}

/** Adds work that has to end before the user leaves. Returns a function that removes it. */
export type AddLeavingWork = (work: LeavingWork) => () => void;

export const LeavingContext = createContext<AddLeavingWork>(() => () => {});

/** Both functions must be stable. */
export function useLeavingWork(
  finish: LeavingWork['finish'],
  isUnsaved?: NonNullable<LeavingWork['isUnsaved']>,
): void {
  const add = useContext(LeavingContext);
  useEffect(() => add({ finish, isUnsaved }), [add, finish, isUnsaved]);
}
