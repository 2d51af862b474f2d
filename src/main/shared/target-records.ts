import { JsonFile } from '@desktop-kit/system/json-file';
import { isRecord } from '@shared/untyped-input';

interface TargetRecordsFile<Sent> {
  /** Keyed by target key, then by the id of the item sent. */
  targets: Record<string, Record<string, Sent>>;
  version: typeof VERSION;
}

const VERSION = 2;

/** Stores in one file the records of what this client has sent to each server target. */
export class TargetRecords<Sent> {
  readonly #file: JsonFile<TargetRecordsFile<Sent>>;

  constructor(path: string) {
    this.#file = new JsonFile(path, (raw) => {
      if (raw === undefined) return { targets: {}, version: VERSION };
      if (!isRecord(raw) || raw.version !== VERSION || !isRecord(raw.targets)) {
        throw new Error('These are no records of this version');
      }
      return { targets: raw.targets as TargetRecordsFile<Sent>['targets'], version: VERSION };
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
