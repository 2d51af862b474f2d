import { join } from 'node:path';
import { TargetRecords } from '@main/shared/target-records';

/** What was sent of one file, and where to. */
export interface MemorySyncRecord {
  contentHash: string;
  sessionId: string;
  syncedAt: string;
}

/** By file id. */
type SyncRecords = Record<string, MemorySyncRecord>;

/** Which files each server target has. */
export class MemorySyncRecords {
  readonly #stored: TargetRecords<MemorySyncRecord>;
  /** Of this run, by target. A batch that began earlier must find them, too. */
  readonly #added = new Map<string, SyncRecords>();

  constructor(folder: string) {
    this.#stored = new TargetRecords(join(folder, 'kx-desktop-memory-sync.json'));
  }

  /** Finds records of one target, also those that are added later. None without a connection. */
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

/** Records without a hash are of older versions: they go by time. */
export function isMemorySyncUpToDate(
  record: MemorySyncRecord | undefined,
  contentHash: string,
  fileUpdatedAt: string,
): boolean {
  if (!record?.syncedAt) return false;
  return record.contentHash ? record.contentHash === contentHash : fileUpdatedAt <= record.syncedAt;
}
