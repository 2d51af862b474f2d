/*
 * Checks how the command history is saved, migrated and cleared, using fake storages whose
 * capacity is counted in entries, so that a full storage can be reached with a few one-letter
 * commands. New storages are stubbed in before each test, with room for three entries in local
 * storage and ten in session storage.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { appendCommandHistory, clearCommandHistory, loadCommandHistory } from './command-history-storage';

const key = (version: number) => `quorindale.console.command-history.v${version}:k`;
const entry = (command: string) => ({ command, createdAtMs: 1 });
const storedLines = () => loadCommandHistory('k').map(({ command }) => command);

function storageFor(maxEntries: number) {
  const items = new Map<string, string>();
  return {
    getItem: (name: string) => items.get(name) ?? null,
    removeItem: (name: string) => items.delete(name),
    setItem(name: string, value: string) {
      // The length of the saved list stands for its size. The error needs this name, because the
      // writer retries with a shorter list for no other.
      if (JSON.parse(value).length > maxEntries) throw new DOMException('Full', 'QuotaExceededError');
      items.set(name, value);
    },
  };
}

beforeEach(() => {
  vi.stubGlobal('localStorage', storageFor(3));
  vi.stubGlobal('sessionStorage', storageFor(10));
});
afterEach(() => vi.unstubAllGlobals());

test('a full storage drops the oldest lines, and clearing drops all', () => {
  // Saving “d” fails with four entries and succeeds without “a”; “e” then pushes out “b”.
  for (const line of 'abcde') appendCommandHistory('k', entry(line));
  expect(storedLines()).toEqual(['c', 'd', 'e']);
  clearCommandHistory('k');
  expect(storedLines()).toEqual([]);
});

test('an older history moves to local storage without its broken entries', () => {
  // The second entry has a date that is not a number, and null has no command.
  sessionStorage.setItem(key(2), JSON.stringify([entry('a'), { command: 'b', createdAtMs: 'x' }, null]));
  expect(storedLines()).toEqual(['a']);
  expect(sessionStorage.getItem(key(2))).toBeNull();
  // With the old key gone, this read can find the entry in local storage only.
  expect(storedLines()).toEqual(['a']);
});

test('unusable storage throws nothing', () => {
  vi.stubGlobal('localStorage', undefined);
  expect([appendCommandHistory('k', entry('a')), clearCommandHistory('k')]).toEqual([undefined, []]);
});
