import { ValueStore } from '@ui-base/state/value-store';
import type { ImportItem, ReplaceDecision } from './import-run';

export interface ReplaceQuestion {
  /** The items whose addresses are taken. */
  taken: readonly ImportItem[];
  target: string;
  answer(decision: ReplaceDecision): void;
}

/** The open question of a run. It isn't part of a dialog, which may be closed by then. */
export const replaceQuestion = new ValueStore<ReplaceQuestion | undefined>(undefined);

let last: Promise<unknown> = Promise.resolve();

/** Asks what to do with items that would replace something. A second question waits for the first. */
export function askToReplace(taken: readonly ImportItem[], target: string): Promise<ReplaceDecision> {
  const decision = last.then(
    () =>
      new Promise<ReplaceDecision>((resolve) => {
        const answer = (given: ReplaceDecision) => {
          replaceQuestion.set(undefined);
          resolve(given);
        };
        replaceQuestion.set({ taken, target, answer });
      }),
  );
  last = decision;
  return decision;
}
