/*
 * Checks how a store settles loads of one field that overlap with each other, with pushed values
 * and with local changes. Each test starts its loads through `open`, settles them by hand in the
 * order it wants to examine, and reads the list back as joined text.
 */
import { expect, test } from 'vitest';
import { LoadedStore } from './loaded-store';

/** Creates a store of one list, whose loads the test resolves in any order. */
function open() {
  const store = new LoadedStore({ list: ['first'] });
  const load = () => {
    // Placeholders until the promise exists. The store calls the request synchronously, so both
    // are replaced before the handle below is returned.
    let answer = (_items: string[]) => {};
    let fail = () => {};
    const done = store.load(
      'list',
      () =>
        new Promise<string[]>((resolve, reject) => {
          answer = resolve;
          fail = () => reject(new Error('offline'));
        }),
    );
    return {
      answer(...items: string[]) {
        answer(items);
        return done;
      },
      fail() {
        fail();
        return done;
      },
    };
  };
  return { store, load, shown: () => store.getSnapshot().list.join() };
}

test('an answer that a newer one has overtaken is dropped', async () => {
  const { load, shown } = open();
  const [old, next] = [load(), load()];
  await next.answer('next');
  // The newer load had turn 2 and has been shown, so turn 1 is now too low and its load resolves
  // to false.
  expect(await old.answer('old')).toBe(false);
  expect(shown()).toBe('next');
});

test('when the newer load fails, the older response is still applied', async () => {
  const { load, shown } = open();
  const [old, next] = [load(), load()];
  // A failure doesn't move the shown turn from 0, which leaves turn 1 free to be applied.
  await expect(next.fail()).rejects.toThrow('offline');
  await old.answer('old');
  expect(shown()).toBe('old');
});

test('a pushed change supersedes every load begun before it', async () => {
  const { store, load, shown } = open();
  const old = load();
  store.applyLatest({ list: [] });
  // The push took turn 2, so the load with turn 1 no longer counts, although its request is still
  // pending.
  expect(store.isLoading('list')).toBe(false);
  await old.answer('old');
  expect(shown()).toBe('');
  await load().answer('new');
  expect(shown()).toBe('new');
});

test('a change made while a load runs is made again on its answer', async () => {
  const { store, load, shown } = open();
  const running = load();
  store.amend('list', (items) => items.map((item) => `${item}!`));
  expect(shown()).toBe('first!');
  await running.answer('first', 'second');
  expect(shown()).toBe('first!,second!');
  // This load began after the change, so its answer is stored as it comes, without the exclamation
  // mark.
  await load().answer('third');
  expect(shown()).toBe('third');
});
