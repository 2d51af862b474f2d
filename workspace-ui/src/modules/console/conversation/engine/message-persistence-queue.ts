import { toError } from '@shared/thrown-values';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { HalvetBotService } from '../service/bot-service';

export interface PersistenceOptions {
  /** Without it, nothing is saved. */
  saveMessage: HalvetBotService['saveMessage'];
  /** Returns the signal for a batch that is being queued. */
  signal(): AbortSignal;
  /** Called when a save fails, and without an error once the session's messages are all saved after all. */
  onErrorChange(sessionId: string, error?: Error): void;
}

/** Saves messages strictly in order. Those that a failure left behind go first in their session's next batch. */
export class MessagePersistenceQueue {
  #chain = Promise.resolve();
  readonly #failures = new Map<string, { unsaved: readonly HalvetBotMessage[]; error: Error }>();
  readonly #removed = new Set<string>();

  constructor(readonly options: PersistenceOptions) {}

  /** Resolves when every batch queued so far has run. Never rejects. */
  get pending(): Promise<void> {
    return this.#chain;
  }

  save(sessionId: string, messages: readonly HalvetBotMessage[]): void {
    const signal = this.options.signal();
    this.#chain = this.#chain.then(() => this.#write(sessionId, messages, signal));
  }

  /** Waits for the queue and retries the session's unsaved messages. Rejects if some remain. */
  async waitForWrites(sessionId: string): Promise<void> {
    await this.#chain;
    if (this.#failures.has(sessionId)) this.save(sessionId, []);
    await this.#chain;
    const failure = this.#failures.get(sessionId);
    if (failure) throw failure.error;
  }

  /** Drops all that is or will be queued for a removed session, which a save would create again. */
  forget(sessionId: string): void {
    this.#removed.add(sessionId);
    this.#failures.delete(sessionId);
  }

  isForgotten(sessionId: string): boolean {
    return this.#removed.has(sessionId);
  }

  async #write(sessionId: string, added: readonly HalvetBotMessage[], signal: AbortSignal): Promise<void> {
    const { saveMessage, onErrorChange } = this.options;
    const messages = [...(this.#failures.get(sessionId)?.unsaved ?? []), ...added];
    for (const [index, message] of messages.entries()) {
      if (signal.aborted || this.#removed.has(sessionId)) return;
      try {
        if (!message.clientError) await saveMessage?.(sessionId, message, signal);
      } catch (thrown) {
        const error = toError(thrown);
        this.#failures.set(sessionId, { unsaved: messages.slice(index), error });
        if (!signal.aborted) onErrorChange(sessionId, error);
        return;
      }
    }
    if (this.#failures.delete(sessionId)) onErrorChange(sessionId);
  }
}
