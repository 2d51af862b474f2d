import { watch } from 'node:fs';
import { realpath } from 'node:fs/promises';
import { relative } from 'node:path';
import { IGNORED_SEGMENTS, shouldIgnoreSyncEntry } from '@shared/ignored-entries';

export interface FolderWatcher {
  close(): void | Promise<void>;
}

export interface FolderWatcherEvents {
  onChange(): void;
  onWarning(text: string): void;
}

/** Keeps whole trees such as node_modules out of the system's limited number of watches. */
const IGNORED_TREES = new RegExp(
  `(^|[\\\\/])(\\.|(${IGNORED_SEGMENTS.filter((name) => !name.startsWith('.')).join('|')})([\\\\/]|$))`,
);

/** Reports changes to files that should be synced. Returns null if the folder can't be watched. */
export async function watchFolder(path: string, events: FolderWatcherEvents): Promise<FolderWatcher | null> {
  return (await watchNatively(path, events)) ?? watchByPlatform(path, events);
}

async function watchNatively(path: string, events: FolderWatcherEvents): Promise<FolderWatcher | null> {
  try {
    const { default: native } = await import('@parcel/watcher');
    const root = await realpath(path);
    const subscription = await native.subscribe(
      root,
      (error, changes) => {
        if (error) events.onWarning(`Watcher error on ${path}: ${error.message}`);
        else if (changes.some((change) => !shouldIgnoreSyncEntry(relative(root, change.path))))
          events.onChange();
      },
      { ignore: [IGNORED_TREES] },
    );
    return { close: () => subscription.unsubscribe() };
  } catch {
    // The package is optional, and it may lack a build for this system.
    return null;
  }
}

function watchByPlatform(path: string, { onChange, onWarning }: FolderWatcherEvents): FolderWatcher | null {
  for (const recursive of [true, false]) {
    try {
      const watcher = watch(path, { persistent: false, recursive }, (_, name) => {
        if (name === null || !shouldIgnoreSyncEntry(name)) onChange();
      });
      watcher.on('error', (error) => onWarning(`Watcher error on ${path}: ${error.message}`));
      return watcher;
    } catch (error) {
      if (!recursive) onWarning(`Unable to watch ${path}: ${(error as Error).message}`);
    }
  }
  return null;
}
