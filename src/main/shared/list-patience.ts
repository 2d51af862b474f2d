import { raceWithTimeout } from './race-with-timeout';

/** Gives `unknown` when it doesn't wait for the answer. */
export type WaitFor = <T>(question: Promise<T>, unknown: T) => Promise<T>;

/** What a server says of the entries of a local list, or of one of them, is waited for so long in all. */
export const LIST_PATIENCE_MS = 2000;
const GATHER_MS = 200;
// While a server hangs, each new question ends late, too.
const NEWS_INTERVAL_MS = 10_000;

const watchers = new Set<() => void>();
let lastNewsAt = Number.NEGATIVE_INFINITY;
let news: NodeJS.Timeout | undefined;

/** For work that changes something: what isn't known must not pass for what isn't there. */
export const untilAnswered: WaitFor = (question) => question;

/** For one list or one entry. A question that takes too long goes on, and its end is news for those who show lists. */
export function forOneList(): WaitFor {
  let leftMs = LIST_PATIENCE_MS;
  return async (question, unknown) => {
    const begun = performance.now();
    let answer = unknown;
    let isAnswered = false;
    const end = question.then((value) => {
      answer = value;
      isAnswered = true;
    });
    await raceWithTimeout(end, leftMs);
    leftMs = Math.max(0, leftMs - (performance.now() - begun));
    if (!isAnswered) end.then(tellSoon, tellSoon);
    return answer;
  };
}

/** Calls when lists that were read without an answer are worth reading again, until the function given is called. */
export function watchLateAnswers(watcher: () => void): () => void {
  watchers.add(watcher);
  return () => void watchers.delete(watcher);
}

function tellSoon(): void {
  if (news) return;
  const waitMs = Math.max(GATHER_MS, lastNewsAt + NEWS_INTERVAL_MS - performance.now());
  news = setTimeout(() => {
    news = undefined;
    lastNewsAt = performance.now();
    for (const watcher of watchers) watcher();
  }, waitMs).unref();
}
