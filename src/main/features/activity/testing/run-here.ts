import type { RunSessionWork } from '@main/features/activity/loading/session-threads';
import { SESSION_WORK } from '@main/features/activity/loading/session-work';

/** For tests: does the work on the thread that asks for it. */
export const runHere: RunSessionWork = async (name, ...args) => {
  const work = SESSION_WORK[name] as (...args: unknown[]) => unknown;
  return (await work(...args)) as never;
};
