import { JsonFile } from '@desktop-kit/system/json-file';
import { type Fields, isRecord } from '@shared/untyped-input';

interface TargetRecordsFile<Sent> {
  /** Keyed by target key, then by the id of the item sent. */
  targets: Record<string, Record<string, Sent>>;
  version: typeof VERSION;
}

const VERSION = 2;

/** Stores in one file the records of what this client has sent to each server target. */
export class TargetRecords<Sent> {
  readonly #file: JsonFile<TargetRecordsFile<Sent>>;

  /** Records that fail the check are dropped, and all others kept. */
  constructor(path: string, isSent: (raw: unknown) => raw is Sent) {
    this.#file = new JsonFile(path, (raw) => {
      if (raw === undefined) return { targets: {}, version: VERSION };
      if (!isRecord(raw) || raw.version !== VERSION || !isRecord(raw.targets)) {
        throw new Error('These are no records of this version');
      }
      const targets = Object.entries(raw.targets).map(([key, records]) => [key, checked(records, isSent)]);
      return { targets: Object.fromEntries(targets), version: VERSION };
    });
  }

  /** Returns no records for an empty target key. */
  async read(targetKey: string): Promise<Record<string, Sent>> {
    return targetKey ? { ...(await this.#file.read()).targets[targetKey] } : {};
  }

  /** Merges these records into the target's existing ones. */
  async write(targetKey: string, records: Readonly<Record<string, Sent>>): Promise<void> {
    await this.change(targetKey, () => records);
  }

  /** Like `write`, for records that depend on the ones stored now. Returns all records. */
  async change(
    targetKey: string,
    changedOf: (records: Record<string, Sent>) => Readonly<Record<string, Sent>>,
  ): Promise<Record<string, Sent>> {
    if (!targetKey) return {};
    const { targets } = await this.#file.update((stored) => {
      const records = stored.targets[targetKey] ?? {};
      const changed = changedOf(records);
      if (Object.keys(changed).length === 0) return stored;
      return { ...stored, targets: { ...stored.targets, [targetKey]: { ...records, ...changed } } };
    });
    return targets[targetKey] ?? {};
  }
}

/** Whether each of these fields is a text or, as in the records of other versions, missing. */
export const hasTexts = (record: Fields, names: readonly string[]): boolean =>
  names.every((name) => record[name] === undefined || typeof record[name] === 'string');

function checked<Sent>(records: unknown, isSent: (raw: unknown) => raw is Sent): Record<string, Sent> {
  if (!isRecord(records)) return {};
  return Object.fromEntries(
    Object.entries(records).filter((entry): entry is [string, Sent] => isSent(entry[1])),
  );
}
