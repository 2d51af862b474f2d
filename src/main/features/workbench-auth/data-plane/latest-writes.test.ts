import { expect, test } from 'vitest';
import { LatestWrites } from './latest-writes';

const waiting = new AbortController().signal;

/** Runs writes that never end, and returns which of them have been ended. */
function startAll(...writes: [file: string, signal?: AbortSignal][]): boolean[] {
  const latest = new LatestWrites();
  const signals: AbortSignal[] = [];
  for (const [file, signal = waiting] of writes) {
    void latest.run(file, signal, (given) => {
      signals.push(given);
      return new Promise(() => {});
    });
  }
  return signals.map(({ aborted }) => aborted);
}

test('a new write of a file ends the earlier one, unless it was cancelled on its way', () => {
  expect(startAll(['a'], ['b'], ['a'])).toEqual([true, false, false]);
  expect(startAll(['a'], ['a', AbortSignal.abort()])).toEqual([false, true]);
});
