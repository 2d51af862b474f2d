import { type FolderWatcher, watchFolder } from './folder-watcher';
import { folderIdentity } from './local-folder';
import type { FolderSyncRule } from './sync-rule';

interface Watched {
  folder: string;
  watcher: Promise<FolderWatcher | null>;
}

interface RuleWatcherEvents {
  /** Called when a folder's changes have settled. */
  onRest(ruleId: string): void;
  onWarning(text: string): void;
}

const WATCH_DEBOUNCE_MS = 1500;

export class RuleWatchers {
  #watched = new Map<string, Watched>();
  #timers = new Map<string, NodeJS.Timeout>();

  constructor(private readonly events: RuleWatcherEvents) {}

  start(rule: FolderSyncRule): void {
    this.#watch(rule, this.stop(rule.id));
  }

  async stop(ruleId: string): Promise<void> {
    clearTimeout(this.#timers.get(ruleId));
    this.#timers.delete(ruleId);
    const watched = this.#watched.get(ruleId);
    this.#watched.delete(ruleId);
    const watcher = await watched?.watcher;
    await Promise.resolve(watcher?.close()).catch(() => {});
  }

  async stopAll(): Promise<void> {
    const ids = new Set([...this.#watched.keys(), ...this.#timers.keys()]);
    await Promise.all([...ids].map((id) => this.stop(id)));
  }

  /** Restarts the watcher of a folder that was deleted and recreated. */
  renew(rules: readonly FolderSyncRule[]): void {
    const replaced = rules.filter(
      ({ id, localPath }) => this.#watched.get(id)?.folder !== folderIdentity(localPath),
    );
    // Watchers of one folder share a stale native handle, so close all of them before starting a new one.
    const closed = Promise.all(replaced.map(({ id }) => this.stop(id)));
    for (const rule of replaced) this.#watch(rule, closed);
  }

  /** Schedules a run, debounced so that a burst of changes causes only one. */
  schedule(ruleId: string): void {
    clearTimeout(this.#timers.get(ruleId));
    const timer = setTimeout(() => {
      this.#timers.delete(ruleId);
      this.events.onRest(ruleId);
    }, WATCH_DEBOUNCE_MS);
    this.#timers.set(ruleId, timer);
  }

  #watch({ id, localPath }: FolderSyncRule, closed: Promise<unknown>): void {
    const folder = folderIdentity(localPath);
    if (!folder) return;
    const { onWarning } = this.events;
    const watcher = closed.then(() =>
      watchFolder(localPath, { onChange: () => this.schedule(id), onWarning }),
    );
    this.#watched.set(id, { folder, watcher });
  }
}
