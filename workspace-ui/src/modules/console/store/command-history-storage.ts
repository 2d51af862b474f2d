/*
 * Keeps the command history of one key as a JSON list in local storage, oldest entry first.
 * Reading falls back to the older versions in session storage and moves what it finds to the
 * current key. Writing gives up the oldest entries when the quota is exceeded. The exported
 * functions catch storage errors, so callers get a list or undefined and never an exception.
 */
import { recordOrEmpty } from '@ui-base/records/plain-object';
import { parseJsonBody } from '@workspace-ui/client/response-body';

export interface CommandHistoryEntry {
  id: string;
  command: string;
  createdAtMs: number;
}

type SavedEntry = Omit<CommandHistoryEntry, 'id'>;

const storageKey = (key: string, version = 3) => `quorindale.console.command-history.v${version}:${key}`;

/** These versions lived in session storage. */
const OLDER_VERSIONS = [2, 1];

export function loadCommandHistory(key: string): CommandHistoryEntry[] {
  try {
    return withIds(read(key));
  } catch {
    return [];
  }
}

/** Reads the list again first, to keep what another window added. Returns nothing if storage is unusable. */
export function appendCommandHistory(
  key: string,
  { command, createdAtMs }: SavedEntry,
): CommandHistoryEntry[] | undefined {
  try {
    const written = writeWithinQuota(key, [...read(key), { command, createdAtMs }]);
    return written && withIds(written);
  } catch {
    return undefined;
  }
}

/** Returns what is still stored afterwards. */
export function clearCommandHistory(key: string): CommandHistoryEntry[] {
  try {
    localStorage.removeItem(storageKey(key));
    // The older versions must go too, or the next read would find no current key and migrate them
    // back.
    removeOlderVersions(key);
    return [];
  } catch {
    return loadCommandHistory(key);
  }
}

/**
 * An id is the position in this list, so it is unique within one result, but an entry's id changes
 * once older entries are dropped.
 */
const withIds = (entries: readonly SavedEntry[]) =>
  entries.map((entry, index) => ({ ...entry, id: `stored-command-${index}` }));

function read(key: string): SavedEntry[] {
  const text = localStorage.getItem(storageKey(key));
  return text === null ? migrate(key) : parseEntries(text);
}

function migrate(key: string): SavedEntry[] {
  // Version 2 is tried before version 1, and the first text found is used alone; the two are not
  // merged.
  const texts = OLDER_VERSIONS.map((version) => sessionStorage.getItem(storageKey(key, version)));
  const written = writeWithinQuota(key, parseEntries(texts.find((text) => text !== null) ?? ''));
  // The old copies are removed only after the new one has been written.
  if (written) removeOlderVersions(key);
  return written ?? [];
}

function removeOlderVersions(key: string): void {
  for (const version of OLDER_VERSIONS) sessionStorage.removeItem(storageKey(key, version));
}

function parseEntries(text: string): SavedEntry[] {
  const list = parseJsonBody(text);
  if (!Array.isArray(list)) return [];
  return list.map(recordOrEmpty).flatMap(({ command, createdAtMs }) => {
    // A finite number can still lie outside the range of dates: 1e20 gives an invalid date, so its
    // entry is dropped.
    const hasDate = typeof createdAtMs === 'number' && !Number.isNaN(new Date(createdAtMs).getTime());
    return typeof command === 'string' && hasDate ? [{ command, createdAtMs }] : [];
  });
}

/** Drops the oldest entries until the list fits, and returns what was written. */
function writeWithinQuota(key: string, entries: readonly SavedEntry[]): SavedEntry[] | undefined {
  // With room for three, a list of four fails at `dropped` 0 and is written without its first
  // entry at 1. An empty list is never written and gives undefined.
  for (let dropped = 0; dropped < entries.length; dropped++) {
    const kept = entries.slice(dropped);
    try {
      localStorage.setItem(storageKey(key), JSON.stringify(kept));
      return kept;
    } catch (error) {
      // A shorter list would not help against other errors, such as denied access.
      if (recordOrEmpty(error).name !== 'QuotaExceededError') break;
    }
  }
  return undefined;
}
