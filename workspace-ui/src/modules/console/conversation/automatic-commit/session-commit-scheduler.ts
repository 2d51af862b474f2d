import type { HalvetBotMessage, ToolTask } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { MemoryCommitResult } from '../../options/bot-service';
import type { ConversationState } from '../engine/conversation-state';
import { findCommitCandidate } from '../memory/find-commit-candidate';
import { batchKey, conversationCheckpoint, type MemoryCommitCheckpoint } from './conversation-checkpoint';
import { MemoryCommitRecords } from './memory-commit-records';
import {
  MemoryCommitSubmitter,
  NOTHING_TO_COMMIT,
  resultOfTask,
  type SubmitOptions,
  type SubmitterOptions,
} from './memory-commit-submitter';

export interface SchedulerOptions extends SubmitterOptions {
  /** Windows with the same key finish each other's commits. */
  recoveryKey: string;
  /** The server saves the messages itself, so a running reply can be committed too. */
  serverSaves: boolean;
  signal?: AbortSignal;
  getState(): ConversationState;
  /** Returns the tracked state of a task. */
  resolveTask(task: ToolTask): ToolTask;
}

const IDLE_MS = 60 * 60 * 1000;

/** Commits a conversation to memory when it has been idle for an hour, or when the user leaves it. */
export class SessionCommitScheduler {
  readonly #records: MemoryCommitRecords;
  readonly #submitter: MemoryCommitSubmitter;
  readonly #signal: AbortSignal;
  #timer: { key: string; handle: ReturnType<typeof setTimeout> } | undefined;
  #lastEligible: MemoryCommitCheckpoint | undefined;

  constructor(readonly options: SchedulerOptions) {
    this.#records = new MemoryCommitRecords(options.recoveryKey);
    this.#submitter = new MemoryCommitSubmitter(this.#records, options);
    this.#signal = options.signal ?? new AbortController().signal;
  }

  /** Finishes the commits of closed windows and listens to the page. Returns a function that stops it. */
  start(onPageHide: () => void): () => void {
    const listening = new AbortController();
    const { signal } = listening;
    const recover = () => {
      for (const batch of this.#records.pending()) void this.#try(batch, { recovering: true });
    };
    const onStorage = ({ key }: StorageEvent) => {
      if (key === null || key.startsWith(this.#records.prefix)) this.options.onChange();
    };
    window.addEventListener('storage', onStorage, { signal });
    window.addEventListener('pagehide', onPageHide, { signal });
    window.addEventListener('pageshow', recover, { signal });
    window.addEventListener('online', recover, { signal });
    recover();
    return () => {
      listening.abort();
      this.#clearTimer();
    };
  }

  updateIdleTimer(): void {
    const batch = this.#eligible(false);
    if (batch || this.#lastEligible?.id !== this.options.getState().sessionId) this.#lastEligible = batch;
    if (batch && batchKey(batch) === this.#timer?.key) return;
    this.#clearTimer();
    if (!batch || this.#submitter.resultFor(batch) || this.#submitter.isInFlight(batch)) return;
    const commit = () => {
      // Forget the timer, so that a commit that fails gets a new one.
      this.#timer = undefined;
      void this.#try(batch);
    };
    this.#timer = { key: batchKey(batch), handle: setTimeout(commit, IDLE_MS) };
  }

  /** Commits the conversation or, if its last turn is unfinished, the state before. Resolves once that is prepared. */
  async leave(isPageHidden = false): Promise<void> {
    this.#clearTimer();
    const { serverSaves, getState } = this.options;
    const { status, responseComplete, sessionId } = getState();
    const isUnfinished =
      status === 'streaming' ? !serverSaves : status === 'error' || responseComplete === false;
    const batch = this.#eligible(true) ?? (isUnfinished ? this.#lastEligible : undefined);
    if (!batch || batch.id !== sessionId) return;
    // A closing page may run no further task, so the record is written at once.
    if (isPageHidden && serverSaves && !this.#submitter.resultFor(batch))
      this.#records.write(batch, 'pending');
    await this.#try(batch);
  }

  submission(state: ConversationState): ConversationState['memoryCommit'] {
    const batch = conversationCheckpoint(state);
    const result = batch && this.#submitter.resultFor(batch);
    return result || (batch && this.#submitter.isInFlight(batch)) ? { result } : undefined;
  }

  async submit(signal: AbortSignal, options?: SubmitOptions): Promise<MemoryCommitResult> {
    const batch = conversationCheckpoint(this.options.getState());
    return batch ? this.#submitter.submit(batch, signal, options).request : NOTHING_TO_COMMIT;
  }

  /** Reopens a checkpoint whose task failed or is gone, unless the server knows a better outcome. */
  async retry(taskId: string, isNotFound: boolean): Promise<void> {
    const { getState, readTask, onChange } = this.options;
    const batch = conversationCheckpoint(getState());
    if (!batch || (isNotFound && !readTask)) return;
    const isThisTask = (result?: MemoryCommitResult) =>
      result?.status === 'accepted' && result.taskId === taskId;
    await this.#submitter.lock(batch, this.#signal, async () => {
      if (!isThisTask(this.#submitter.resultFor(batch))) return;
      const outcome = resultOfTask(isNotFound ? await readTask?.(batch.id, this.#signal) : undefined);
      if (isThisTask(outcome)) return;
      this.#submitter.record(batch, outcome);
      onChange();
    });
  }

  /** Ignores failures: the records let a later try finish the commit. */
  async #try(batch: MemoryCommitCheckpoint, options?: SubmitOptions): Promise<void> {
    if (this.#signal.aborted) return;
    const { ready, request } = this.#submitter.submit(batch, this.#signal, options);
    request.catch(() => {});
    await ready.catch(() => {});
  }

  #eligible(isLeaving: boolean): MemoryCommitCheckpoint | undefined {
    const { getState, serverSaves, resolveTask } = this.options;
    const state = getState();
    const { status, responseComplete, historyKey, messages, streaming } = state;
    if (historyKey && responseComplete === undefined) return undefined;
    const isAtRest = status === 'idle' && responseComplete !== false;
    if (!isAtRest && !(isLeaving && serverSaves && status === 'streaming')) return undefined;
    const live: HalvetBotMessage = { id: 'streaming', role: 'assistant', parts: streaming?.parts ?? [] };
    const all = messages.toSpliced(streaming?.insertIndex ?? messages.length, 0, live);
    const { memoryWritten, memoryTask } = findCommitCandidate(all, resolveTask);
    return memoryWritten || memoryTask ? undefined : conversationCheckpoint(state);
  }

  #clearTimer(): void {
    clearTimeout(this.#timer?.handle);
    this.#timer = undefined;
  }
}
