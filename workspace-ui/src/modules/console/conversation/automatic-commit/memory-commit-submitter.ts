/*
 * Sends a checkpoint's commit under a lock shared by all windows and keeps its outcome. A
 * submission is first answered from a known result or a running request; otherwise it is recorded
 * as pending and waits for the lock. Under the lock, an earlier attempt is judged by the session's
 * task before anything is posted. The attempted record is written before the request goes out, so
 * a lost answer is later recognised as unconfirmed and not blindly repeated.
 */
import type { ToolTask } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { HalvetBotService, MemoryCommitResult } from '../../options/bot-service';
import { batchKey, type MemoryCommitCheckpoint } from './conversation-checkpoint';
import { withCrossTabLock } from './cross-tab-lock';
import type { LockGuard } from './lease-lock';
import type { MemoryCommitRecords } from './memory-commit-records';

export interface SubmitterOptions {
  commit: NonNullable<HalvetBotService['commitSession']>;
  readTask: HalvetBotService['getSessionCommitTask'];
  waitForWrites(sessionId: string): Promise<void>;
  onChange(): void;
  onAccepted(taskId: string): void;
}

export interface SubmitOptions {
  /** The commit was left behind by a closed window, whose messages are saved already. */
  recovering?: boolean;
  /** Sends the commit again even if an earlier attempt may have reached the server. */
  retryUnconfirmed?: boolean;
}

interface Submission {
  /** Resolves when the commit no longer needs the conversation: a later start could finish it. */
  ready: Promise<void>;
  request: Promise<MemoryCommitResult>;
}

const UNCONFIRMED: MemoryCommitResult = { status: 'skipped', reason: 'submission_unconfirmed' };
const NO_STORAGE: MemoryCommitResult = { status: 'skipped', reason: 'storage_unavailable' };
export const NOTHING_TO_COMMIT: MemoryCommitResult = { status: 'skipped', reason: 'no_messages' };

/** Commits each checkpoint at most once, across windows and restarts. */
export class MemoryCommitSubmitter {
  /** The results that local storage refused. */
  readonly #results = new Map<string, MemoryCommitResult>();
  /**
   * Lets a second call for the same checkpoint join the running submission of this window.
   */
  readonly #inFlight = new Map<string, Submission>();

  constructor(
    readonly records: MemoryCommitRecords,
    readonly options: SubmitterOptions,
  ) {}

  resultFor(batch: MemoryCommitCheckpoint): MemoryCommitResult | undefined {
    // Storage comes first, since another window may have written the result there.
    return this.records.read(batch, 'result')?.result ?? this.#results.get(batchKey(batch));
  }

  isInFlight(batch: MemoryCommitCheckpoint): boolean {
    return this.#inFlight.has(batchKey(batch));
  }

  submit(batch: MemoryCommitCheckpoint, signal: AbortSignal, options: SubmitOptions = {}): Submission {
    const result = this.resultFor(batch);
    if (result) return { ready: Promise.resolve(), request: Promise.resolve(result) };
    const key = batchKey(batch);
    const running = this.#inFlight.get(key);
    if (running) return running;

    const ready = options.recovering ? Promise.resolve() : this.#prepare(batch, signal);
    const request = ready
      .then(() => this.lock(batch, signal, (guard) => this.#submitLocked(batch, signal, guard, options)))
      .finally(() => {
        // The entry is deleted before the change is announced, so a listener no longer sees the
        // commit in flight. This callback runs asynchronously, hence after the entry has been set
        // below.
        this.#inFlight.delete(key);
        this.options.onChange();
      });
    this.#inFlight.set(key, { ready, request });
    this.options.onChange();
    return { ready, request };
  }

  lock<T>(
    { id }: MemoryCommitCheckpoint,
    signal: AbortSignal,
    task: (guard: LockGuard) => Promise<T>,
  ): Promise<T> {
    // The name holds the session but not the checkpoint, so two checkpoints of one session are not
    // posted at the same time.
    return withCrossTabLock(`${this.records.prefix}session:${id}`, signal, task);
  }

  /** Keeps a final outcome. Any other is forgotten, so that a later try starts over. */
  record(batch: MemoryCommitCheckpoint, outcome: MemoryCommitResult): void {
    const isFinal =
      outcome.status === 'accepted' || (outcome.status === 'skipped' && outcome.reason === 'no_messages');
    if (!isFinal) {
      this.#results.delete(batchKey(batch));
      this.records.remove(batch);
    } else if (!this.records.complete(batch, outcome)) this.#results.set(batchKey(batch), outcome);
    if (outcome.status === 'accepted') this.options.onAccepted(outcome.taskId);
  }

  async #prepare(batch: MemoryCommitCheckpoint, signal: AbortSignal): Promise<void> {
    await this.options.waitForWrites(batch.id);
    // The result is looked up again because another window may have finished the commit during the
    // wait.
    if (!signal.aborted && !this.resultFor(batch)) this.records.write(batch, 'pending');
  }

  async #submitLocked(
    batch: MemoryCommitCheckpoint,
    signal: AbortSignal,
    guard: LockGuard,
    options: SubmitOptions,
  ): Promise<MemoryCommitResult> {
    // Another window may have finished this batch while this one waited for the lock.
    const recorded = this.resultFor(batch);
    if (recorded) return recorded;
    signal.throwIfAborted();
    // The server is asked only after a recorded attempt. Without one, `earlier` stays undefined
    // and the commit is posted.
    const earlier =
      this.records.read(batch, 'attempted') && resultOfTask(await this.options.readTask?.(batch.id, signal));
    signal.throwIfAborted();
    // A failed task is posted again, while a running one is taken over as accepted without a post.
    // An unconfirmed attempt is repeated only on explicit request.
    const isRetry =
      earlier?.status === 'failed' || (earlier === UNCONFIRMED && options.retryUnconfirmed === true);
    const outcome = earlier && !isRetry ? earlier : await this.#post(batch, signal, guard, earlier);
    // These two outcomes must not reach `record`, which would erase the attempted record along
    // with the others.
    if (outcome !== UNCONFIRMED && outcome !== NO_STORAGE) this.record(batch, outcome);
    return outcome;
  }

  async #post(
    batch: MemoryCommitCheckpoint,
    signal: AbortSignal,
    guard: LockGuard,
    retried?: MemoryCommitResult,
  ): Promise<MemoryCommitResult> {
    const wasAttempted = () => this.records.read(batch, 'attempted') !== undefined;
    const mayAttempt = () => !signal.aborted && (retried !== undefined || !wasAttempted());
    // The test and the write happen in one guarded step. A refusal means unconfirmed if an attempt
    // is on record, and otherwise that the record could not be written.
    if (!(await guard(() => mayAttempt() && this.records.write(batch, 'attempted')))) {
      return wasAttempted() ? UNCONFIRMED : NO_STORAGE;
    }
    // Nothing has been sent yet, so the new mark is withdrawn. After an unconfirmed attempt it
    // stays, because that earlier request may have arrived.
    if (signal.aborted && retried !== UNCONFIRMED) this.records.remove(batch, ['attempted']);
    signal.throwIfAborted();
    return this.options.commit(batch.id, signal);
  }
}

/** Derives the outcome of an earlier attempt from the session's commit task. */
export function resultOfTask(task: ToolTask | undefined): MemoryCommitResult {
  if (!task) return UNCONFIRMED;
  if (task.status === 'completed') return NOTHING_TO_COMMIT;
  // Any status other than completed, failed or cancelled counts as accepted, under the id of the
  // task found.
  const hasFailed = task.status === 'failed' || task.status === 'cancelled';
  return hasFailed ? { status: 'failed' } : { status: 'accepted', taskId: task.id };
}
