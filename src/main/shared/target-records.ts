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
    if (!targetKey || Object.keys(records).length === 0) return;
    await this.#file.update(({ targets, version }) => ({
      targets: { ...targets, [targetKey]: { ...targets[targetKey], ...records } },
      version,
    }));
  }
}
