import { join } from 'node:path';
import {
  type RecordedCommit,
  readWithOutcomes,
  standingOf,
  unknownState,
} from '@main/features/activity/commit/record-standing';
import type { ServerView } from '@main/features/activity/server/known-sessions';
import { hasTexts, TargetRecords } from '@main/shared/target-records';
import type { HeldState } from '@shared/held-state';
import { isRecord } from '@shared/untyped-input';

/** Records the upload of one file. */
export interface MemorySyncRecord extends RecordedCommit {
  contentHash: string;
  sessionId: string;
  syncedAt: string;
}

/** Tracks which files have been sent to each server target. */
export class MemorySyncRecords {
  readonly #stored: TargetRecords<MemorySyncRecord>;

  constructor(folder: string) {
    this.#stored = new TargetRecords(join(folder, 'kx-desktop-memory-sync.json'), isMemorySyncRecord);
  }

  /** Returns a function that finds a file's record. Without a connection there are none. */
  async of(targetKey: string, view: ServerView): Promise<(fileId: string) => MemorySyncRecord | undefined> {
    const records = await readWithOutcomes(this.#stored, targetKey, view);
    return (fileId) => records[fileId];
  }

  /** Runs a batch of syncs, for which the records' file is written only once. */
  runBatch<T>(batch: () => Promise<T>): Promise<T> {
    return this.#stored.runBatch(batch);
  }

  /** Throws when the record can't be stored. */
  add(targetKey: string, fileId: string, record: MemorySyncRecord): Promise<void> {
    return this.#stored.write(targetKey, { [fileId]: record });
  }
}

const isMemorySyncRecord = (raw: unknown): raw is MemorySyncRecord =>
  isRecord(raw) && hasTexts(raw, ['contentHash', 'sessionId', 'syncedAt']);

/** The state of a file whose text has this hash. */
export function fileStateOf(
  record: MemorySyncRecord | undefined,
  { contentHash, updatedAt }: { contentHash: string; updatedAt: string },
  view: ServerView,
): HeldState {
  if (!view.listing) return unknownState(view);
  if (!record || !isMemorySyncUpToDate(record, contentHash, updatedAt)) return { state: 'missing' };
  const standing = standingOf(record, view.listing);
  return { state: standing === 'counts' ? 'held' : standing === 'lost' ? 'missing' : standing };
}

/** Records from older versions have no hash and are compared by time. */
function isMemorySyncUpToDate(record: MemorySyncRecord, contentHash: string, fileUpdatedAt: string): boolean {
  if (!record.syncedAt) return false;
  return record.contentHash ? record.contentHash === contentHash : fileUpdatedAt <= record.syncedAt;
}
