const running = new Set<Promise<unknown>>();
const long = new Set<Promise<unknown>>();

/** Marks work that would be cut off if the window closed now. Returns the same promise. */
export function trackUnfinishedWork<T>(work: Promise<T>): Promise<T> {
  return trackIn(running, work);
}

/** Like `trackUnfinishedWork`, for work that may take too long to be waited for. */
export function trackLongWork<T>(work: Promise<T>): Promise<T> {
  return trackUnfinishedWork(trackIn(long, work));
}

/** Resolves when the work that is running now has ended, except for long work. */
export const unfinishedWork = (): Promise<unknown> =>
  Promise.allSettled([...running].filter((work) => !long.has(work)));

export const hasUnfinishedWork = (): boolean => running.size > 0;

export const hasLongWork = (): boolean => long.size > 0;

function trackIn<T>(works: Set<Promise<unknown>>, work: Promise<T>): Promise<T> {
  works.add(work);
  const forget = () => works.delete(work);
  work.then(forget, forget);
  return work;
}
