import { raceWithTimeout } from './race-with-timeout';

/** Waits for a request, or returns `unknown` if it takes too long. */
export type WaitFor = <T>(request: Promise<T>, unknown: T) => Promise<T>;

/** The total time that a local list, or one of its entries, waits for server data. */
const WAIT_BUDGET_MS = 2000;
const DEBOUNCE_MS = 200;
// Limits notifications: while a server hangs, every new request finishes late too.
const NOTIFY_INTERVAL_MS = 10_000;

const watchers = new Set<() => void>();
let lastNotifiedAt = Number.NEGATIVE_INFINITY;
let notifyTimer: NodeJS.Timeout | undefined;

/** Waits without a limit. Use it for writes, which must not mistake "unknown" for "absent". */
export const waitWithoutLimit: WaitFor = (request) => request;

/**
 * Creates the wait budget for one list or entry. A request that exceeds it continues, and watchers are
 * notified when it finishes.
 */
export function createWaitBudget(): WaitFor {
  let leftMs = WAIT_BUDGET_MS;
  return async (request, unknown) => {
    const begun = performance.now();
    let result = unknown;
    let isSettled = false;
    const end = request.then((value) => {
      result = value;
      isSettled = true;
    });
    await raceWithTimeout(end, leftMs);
    leftMs = Math.max(0, leftMs - (performance.now() - begun));
    if (!isSettled) end.then(notifySoon, notifySoon);
    return result;
  };
}

/**
 * Calls `watcher` when late responses make it worth reloading lists. Returns a function that unsubscribes.
 */
export function watchLateAnswers(watcher: () => void): () => void {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
}

function notifySoon(): void {
  if (notifyTimer) return;
  const waitMs = Math.max(DEBOUNCE_MS, lastNotifiedAt + NOTIFY_INTERVAL_MS - performance.now());
  notifyTimer = setTimeout(() => {
    notifyTimer = undefined;
    lastNotifiedAt = performance.now();
    for (const watcher of watchers) watcher();
  }, waitMs).unref();
}
