import type { RunSessionWork } from '@main/features/activity/loading/session-threads';
import { SESSION_WORK } from '@main/features/activity/loading/session-work';

/** Runs session work on the calling thread. */
export const runHere: RunSessionWork = async (name, ...args) => {
  const work = SESSION_WORK[name] as (...args: unknown[]) => unknown;
  return (await work(...args)) as never;
};
