import { isBelow } from '@shared/slash-paths';
import { ValueStore } from '@ui-base/state/value-store';
import { messageOf } from '../flow/message-of';
import { buildSourceResourceItems } from './sources/build-source-resource-items';
import type {
  LocalReadResult,
  LocalUploadResourceItem,
  LocalUploadSource,
  ValidateFile,
} from './sources/local-upload-item';

export interface LocalUploadSnapshot {
  /** In insertion order. */
  items: readonly LocalUploadResourceItem[];
  isProcessingSelection: boolean;
  /** How many items the limit has cut off since the list was last empty. */
  cutCount: number;
  /** The entries of the listed folders that aren't uploaded. */
  ignoredPaths: readonly string[];
  /** The entries of the listed folders that couldn't be read. */
  unreadablePaths: readonly string[];
}

/** What a read source adds to the list. */
interface ReadSource {
  rows: LocalUploadResourceItem[];
  result: Omit<LocalReadResult, 'files'>;
}

export interface LocalUploadStoreOptions {
  initialItems?: readonly LocalUploadResourceItem[];
  maxResourceCount: number;
  /** Only the newest rows up to this count are kept. May be infinite. */
  retentionLimit: number;
  /** Returns the message for a read failure that has none. */
  readError(): string;
  validateFile: ValidateFile;
  /** Called once for each selection that is cut, or that takes the list over `maxResourceCount`. */
  warnOnLimit(): void;
}

/** The rows gathered for an upload. Several selections can be read at the same time. */
export class LocalUploadStore extends ValueStore<LocalUploadSnapshot> {
  readonly #options: LocalUploadStoreOptions;
  readonly #sessions = new Set<AbortController>();
  /** What was read of each source. */
  readonly #results = new Map<string, ReadSource['result']>();
  #cutCount = 0;

  constructor(options: LocalUploadStoreOptions) {
    super({
      items: options.initialItems ?? [],
      isProcessingSelection: false,
      cutCount: 0,
      ignoredPaths: [],
      unreadablePaths: [],
    });
    this.#options = options;
  }

  /** Reads one pick or drop. Files get a loading row at once, folders their rows after the walk. */
  async append(selection: LocalUploadSource[]): Promise<void> {
    const { maxResourceCount, retentionLimit, warnOnLimit } = this.#options;
    const session = new AbortController();
    let hasWarned = false;
    const warn = () => {
      if (!hasWarned) warnOnLimit();
      hasWarned = true;
    };
    const cut = (count: number) => {
      if (count <= 0) return;
      this.#cutCount += count;
      warn();
    };
    const addRows = (rows: LocalUploadResourceItem[]) => {
      const { items } = this.getSnapshot();
      if (items.length <= maxResourceCount && items.length + rows.length > maxResourceCount) warn();
      cut(items.length + rows.length - retentionLimit);
      this.#publish([...items, ...rows].slice(-retentionLimit));
    };

    cut(selection.length - retentionLimit);
    const sources = selection.slice(-retentionLimit);
    this.#sessions.add(session);
    addRows(sources.map(({ previewItem }) => previewItem).filter(({ kind }) => kind === 'file'));
    for (const source of sources) {
      const { rows, result } = await this.#read(source, session.signal);
      if (session.signal.aborted) return;
      cut(result.discardedCount ?? 0);
      this.#results.set(source.sourceId, result);
      if (source.previewItem.kind === 'directory') addRows(rows);
      else this.#replace(source.previewItem.id, rows);
    }
    this.#sessions.delete(session);
    this.#publish(this.getSnapshot().items);
  }

  /** Removing a folder also removes the folders inside it that came from the same source. */
  remove({ id, kind, sourceId, relativePath }: LocalUploadResourceItem): void {
    const isInside = (item: LocalUploadResourceItem) =>
      kind === 'directory' && item.sourceId === sourceId && isBelow(item.relativePath, relativePath);
    this.#publish(this.getSnapshot().items.filter((item) => item.id !== id && !isInside(item)));
  }

  removeAll(removed: readonly LocalUploadResourceItem[]): void {
    const ids = new Set(removed.map(({ id }) => id));
    this.#publish(this.getSnapshot().items.filter(({ id }) => !ids.has(id)));
  }

  /** Empties the list. Selections that are still being read stop and add nothing. */
  clear(): void {
    for (const session of this.#sessions) session.abort();
    this.#sessions.clear();
    this.#publish([]);
  }

  async #read(source: LocalUploadSource, signal: AbortSignal): Promise<ReadSource> {
    const { validateFile, readError } = this.#options;
    try {
      const { files, ...result } = await source.readFiles(signal);
      const rows = buildSourceResourceItems(source, { files, ...result }, validateFile);
      // Every file has vanished meanwhile.
      if (rows.length === 0) throw new Error(readError());
      return { rows, result };
    } catch (error) {
      const errorMessage = messageOf(error) || readError();
      return { rows: [{ ...source.previewItem, status: 'error', errorMessage }], result: {} };
    }
  }

  #replace(id: string, rows: LocalUploadResourceItem[]): void {
    this.#publish(this.getSnapshot().items.flatMap((item) => (item.id === id ? rows : item)));
  }

  #publish(items: readonly LocalUploadResourceItem[]): void {
    const isProcessingSelection = this.#sessions.size > 0;
    if (items.length === 0 && !isProcessingSelection) this.#cutCount = 0;
    const listed = new Set(items.map(({ sourceId }) => sourceId));
    const results = [...this.#results].filter(([sourceId]) => listed.has(sourceId));
    this.set({
      items,
      isProcessingSelection,
      cutCount: this.#cutCount,
      ignoredPaths: results.flatMap(([, { ignoredPaths = [] }]) => ignoredPaths),
      unreadablePaths: results.flatMap(([, { unreadablePaths = [] }]) => unreadablePaths),
    });
  }
}
