import { Journal } from '@desktop-kit/system/journal';
import { JsonFile } from '@desktop-kit/system/json-file';
import { runSerially } from '@desktop-kit/system/run-serially';
import { type Fields, fieldsOf, isRecord, textField } from '@shared/untyped-input';

interface TargetRecordsFile<Sent> {
  /** Keyed by target key, then by the id of the item sent. */
  targets: Record<string, Record<string, Sent>>;
  version: typeof VERSION;
}

/** A line of the journal. */
interface JournalEntry {
  targetKey: string;
  records: Readonly<Record<string, unknown>>;
}

const VERSION = 2;

/**
 * Stores in one file the records of what this client has sent to each server target. During a batch the file isn't
 * rewritten for each record, but followed by a journal.
 */
export class TargetRecords<Sent> {
  readonly #file: JsonFile<TargetRecordsFile<Sent>>;
  readonly #journal: Journal;
  /** The records in the journal, by target key and id. */
  #added = new Map<string, Map<string, Sent>>();
  #recovery?: Promise<void>;
  #runningBatches = 0;

  /** Records that fail the check are dropped, and all others kept. */
  constructor(
    private readonly path: string,
    private readonly isSent: (raw: unknown) => raw is Sent,
  ) {
    this.#journal = new Journal(`${path}.journal`);
    this.#file = new JsonFile(path, (raw, leaveOut) => {
      if (raw === undefined) return { targets: {}, version: VERSION };
      if (!isRecord(raw) || raw.version !== VERSION || !isRecord(raw.targets)) {
        throw new Error('These are no records of this version');
      }
      const targets = Object.entries(raw.targets).map(([key, records]) => [
        key,
        checked(records, isSent, leaveOut),
      ]);
      return { targets: Object.fromEntries(targets), version: VERSION };
    });
  }

  /** Returns no records for an empty target key. */
  async read(targetKey: string): Promise<Record<string, Sent>> {
    if (!targetKey) return {};
    await this.#recover().catch(() => {});
    // Taken before the file is read, as they may move there meanwhile.
    const added = this.#added.get(targetKey) ?? [];
    const { targets } = await this.#file.read();
    return { ...targets[targetKey], ...Object.fromEntries(added) };
  }

  /** Returns a single record without copying the others. */
  async find(targetKey: string, id: string): Promise<Sent | undefined> {
    await this.#recover().catch(() => {});
    const added = this.#added.get(targetKey)?.get(id);
    if (added) return added;
    const stored = (await this.#file.read()).targets[targetKey];
    // An id could be "constructor".
    return stored && Object.hasOwn(stored, id) ? stored[id] : undefined;
  }

  /** Merges these records into the target's existing ones. */
  async write(targetKey: string, records: Readonly<Record<string, Sent>>): Promise<void> {
    if (!targetKey) return;
    await this.#recover();
    await this.#inTurn(() => this.#add(targetKey, records));
  }

  /** Like `write`, for records that depend on the ones stored now. Returns all records. */
  async change(
    targetKey: string,
    changedOf: (records: Record<string, Sent>) => Readonly<Record<string, Sent>>,
  ): Promise<Record<string, Sent>> {
    if (!targetKey) return {};
    await this.#recover();
    return this.#inTurn(async () => {
      const records = await this.read(targetKey);
      const changed = changedOf(records);
      await this.#add(targetKey, changed);
      return { ...records, ...changed };
    });
  }

  /** Runs a batch of many writes. Each is on disk when it returns, and the file has them all at the end. */
  async runBatch<T>(batch: () => Promise<T>): Promise<T> {
    this.#runningBatches++;
    try {
      return await batch();
    } finally {
      this.#runningBatches--;
      await this.#inTurn(() => this.#empty());
    }
  }

  async #add(targetKey: string, records: Readonly<Record<string, Sent>>): Promise<void> {
    if (Object.keys(records).length === 0) return;
    this.#journal.append({ targetKey, records } satisfies JournalEntry);
    this.#remember(targetKey, records);
    await this.#empty();
  }

  #remember(targetKey: string, records: Readonly<Record<string, Sent>>): void {
    const added = this.#added.get(targetKey) ?? new Map<string, Sent>();
    for (const [id, record] of Object.entries(records)) added.set(id, record);
    this.#added.set(targetKey, added);
  }

  /** Moves the journal's records into the file. If that fails, they stay there until the next attempt. */
  async #empty(): Promise<void> {
    if (this.#runningBatches > 0 || this.#added.size === 0) return;
    try {
      await this.#file.update(({ targets, version }) => {
        const changed = [...this.#added].map(([key, added]) => [
          key,
          { ...targets[key], ...Object.fromEntries(added) },
        ]);
        return { targets: { ...targets, ...Object.fromEntries(changed) }, version };
      });
      await this.#journal.remove();
      this.#added = new Map();
    } catch {}
  }

  /** Reads the journal of a process that ended during a batch. Throws while another program has it open. */
  #recover(): Promise<void> {
    this.#recovery ??= this.#inTurn(async () => {
      for (const entry of await this.#journal.read()) {
        const { records, ...fields } = fieldsOf(entry);
        const targetKey = textField(fields, 'targetKey');
        if (targetKey) this.#remember(targetKey, checked(records, this.isSent));
      }
      await this.#empty();
    }).catch((error) => {
      // Nothing was read, so the next call tries again.
      this.#recovery = undefined;
      throw error;
    });
    return this.#recovery;
  }

  #inTurn<R>(step: () => Promise<R>): Promise<R> {
    return runSerially(`journal of ${this.path}`, step);
  }
}

/** Whether each of these fields is a text or, as in the records of other versions, missing. */
export const hasTexts = (record: Fields, names: readonly string[]): boolean =>
  names.every((name) => record[name] === undefined || typeof record[name] === 'string');

function checked<Sent>(
  records: unknown,
  isSent: (raw: unknown) => raw is Sent,
  leaveOut = () => {},
): Record<string, Sent> {
  const entries = Object.entries(fieldsOf(records));
  const valid = entries.filter((entry): entry is [string, Sent] => isSent(entry[1]));
  if (!isRecord(records) || valid.length < entries.length) leaveOut();
  return Object.fromEntries(valid);
}
