/*
 * Stores the progress of each commit in local storage, with one key for each batch and stage. A
 * commit goes from pending to attempted to result, and the result replaces the two earlier
 * records. Reading also tidies up, since malformed or expired records are deleted when they are
 * met. Storage errors don't reach the caller: reads give undefined and writes give false.
 */
import { recordOrEmpty } from '@ui-base/records/plain-object';
import type { MemoryCommitResult } from '../../options/bot-service';
import { batchKey, type MemoryCommitCheckpoint } from './conversation-checkpoint';

interface MemoryCommitRecord extends MemoryCommitCheckpoint {
  createdAt: number;
  result?: MemoryCommitResult;
}

type Stage = 'pending' | 'attempted' | 'result';

/**
 * Seven days, checked only when a record is read.
 */
const MAX_AGE_MS = 7 * 24 * 60 * 60 * 1000;

/** Records how far each commit has come, for other windows and the next start. Local storage may be unavailable. */
export class MemoryCommitRecords {
  readonly prefix: string;

  constructor(recoveryKey: string) {
    // Encoding removes colons from the key, so no prefix can begin another: `a` gives `a:` and
    // `a:b` gives `a%3Ab:`.
    this.prefix = `quorindale.console.memory-commit.v2:${encodeURIComponent(recoveryKey)}:`;
  }

  read(batch: MemoryCommitCheckpoint, stage: Stage): MemoryCommitRecord | undefined {
    return readRecord(this.#key(batch, stage));
  }

  /** Returns false if the storage refused the record. */
  write(batch: MemoryCommitCheckpoint, stage: Stage, result?: MemoryCommitResult): boolean {
    const record = { id: batch.id, checkpoint: batch.checkpoint, createdAt: Date.now(), result };
    const written = withStorage((storage) => {
      storage.setItem(this.#key(batch, stage), JSON.stringify(record));
      return true;
    });
    return written ?? false;
  }

  complete(batch: MemoryCommitCheckpoint, result: MemoryCommitResult): boolean {
    const isWritten = this.write(batch, 'result', result);
    // The earlier records go only after the result is stored. If the storage refuses it, the
    // attempted record must survive to prevent a second send.
    if (isWritten) this.remove(batch, ['pending', 'attempted']);
    return isWritten;
  }

  remove(batch: MemoryCommitCheckpoint, stages: Stage[] = ['pending', 'attempted', 'result']): void {
    for (const stage of stages) withStorage((storage) => storage.removeItem(this.#key(batch, stage)));
  }

  /** Returns the commits that any window planned but did not finish. */
  pending(): MemoryCommitCheckpoint[] {
    // The keys are copied first, because the loop below removes items and would shift the indexes.
    const keys = withStorage((storage) =>
      Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? ''),
    );
    const unfinished: MemoryCommitCheckpoint[] = [];
    for (const key of keys ?? []) {
      const record = key.startsWith(this.prefix) && key.endsWith(':pending') && readRecord(key);
      // A pending record next to a result is a leftover, so it is removed and not reported as
      // unfinished.
      if (record && this.read(record, 'result')) this.remove(record, ['pending']);
      else if (record) unfinished.push(record);
    }
    return unfinished;
  }

  #key(batch: MemoryCommitCheckpoint, stage: Stage): string {
    return `${this.prefix}${batchKey(batch)}:${stage}`;
  }
}

function readRecord(key: string): MemoryCommitRecord | undefined {
  return withStorage((storage) => {
    // Text that cannot be parsed throws here and yields undefined, so the removal below is not
    // reached.
    const { id, checkpoint, createdAt, result } = recordOrEmpty(JSON.parse(storage.getItem(key) ?? ''));
    const isWellFormed =
      typeof id === 'string' && typeof checkpoint === 'string' && typeof createdAt === 'number';
    // An attempt never expires: without it, the commit could be sent twice.
    if (isWellFormed && (key.endsWith(':attempted') || Date.now() - createdAt <= MAX_AGE_MS)) {
      return { id, checkpoint, createdAt, result: result as MemoryCommitResult | undefined };
    }
    storage.removeItem(key);
    return undefined;
  });
}

function withStorage<T>(work: (storage: Storage) => T): T | undefined {
  try {
    return work(localStorage);
  } catch {
    return undefined;
  }
}
