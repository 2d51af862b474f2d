import { join } from 'node:path';
import { TargetRecords } from '@main/shared/target-records';

/** Records the upload of one file. */
export interface MemorySyncRecord {
  contentHash: string;
  sessionId: string;
  syncedAt: string;
}

/** By file id. */
type SyncRecords = Record<string, MemorySyncRecord>;

/** Tracks which files have been sent to each server target. */
export class MemorySyncRecords {
  readonly #stored: TargetRecords<MemorySyncRecord>;
  /** Records added since start-up, by target. A batch that started earlier must see them too. */
  readonly #added = new Map<string, SyncRecords>();

  constructor(folder: string) {
    this.#stored = new TargetRecords(join(folder, 'kx-desktop-memory-sync.json'));
  }

  /**
   * Returns a look-up function for one target's records, including later ones. It finds none without a
   * connection.
   */
  async of(targetKey: string): Promise<(fileId: string) => MemorySyncRecord | undefined> {
    const stored: SyncRecords = await this.#stored.read(targetKey);
    return (fileId) => this.#added.get(targetKey)?.[fileId] ?? stored[fileId];
  }

  /** Throws when the record can't be stored. */
  async add(targetKey: string, fileId: string, record: MemorySyncRecord): Promise<void> {
    await this.#stored.write(targetKey, { [fileId]: record });
    this.#added.set(targetKey, { ...this.#added.get(targetKey), [fileId]: record });
  }
}

/** Records from older versions have no hash and are compared by time. */
export function isMemorySyncUpToDate(
  record: MemorySyncRecord | undefined,
  contentHash: string,
  fileUpdatedAt: string,
): boolean {
  if (!record?.syncedAt) return false;
  return record.contentHash ? record.contentHash === contentHash : fileUpdatedAt <= record.syncedAt;
}
