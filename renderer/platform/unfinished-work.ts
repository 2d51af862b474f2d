const running = new Set<Promise<unknown>>();

/** Marks work that would be cut off if the window closed now. Returns the same promise. */
export function trackUnfinishedWork<T>(work: Promise<T>): Promise<T> {
  running.add(work);
  const forget = () => running.delete(work);
  work.then(forget, forget);
  return work;
}

/** Resolves when the work that is running now has ended. */
export const unfinishedWork = (): Promise<unknown> => Promise.allSettled(running);

export const hasUnfinishedWork = (): boolean => running.size > 0;
