import { JsonFile } from '@desktop-kit/system/json-file';
import { isRecord } from '@shared/untyped-input';

interface TargetRecordsFile<Sent> {
  /** By target key, and then by the id of what was sent. */
  targets: Record<string, Record<string, Sent>>;
  version: typeof VERSION;
}

const VERSION = 2;

/** What this client has sent to each server target, in one file. */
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

  /** None without a target. */
  async read(targetKey: string): Promise<Record<string, Sent>> {
    return targetKey ? { ...(await this.#file.read()).targets[targetKey] } : {};
  }

  /** Puts these records beside the target's others. */
  async write(targetKey: string, records: Readonly<Record<string, Sent>>): Promise<void> {
    if (!targetKey || Object.keys(records).length === 0) return;
    await this.#file.update(({ targets, version }) => ({
      targets: { ...targets, [targetKey]: { ...targets[targetKey], ...records } },
      version,
    }));
  }
}
