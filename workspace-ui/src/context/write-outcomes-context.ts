import { createContext } from 'react';

/** The end of a write whose dialog or page the user has left meanwhile. */
export interface WriteOutcome {
  ok: boolean;
  text: string;
}

/** Shows the outcome as a notice, wherever the user is by then. */
export const WriteOutcomesContext = createContext<(outcome: WriteOutcome) => void>(() => {});
