import { isPlainObject } from '@ui-base/records/plain-object';
import { joinSignals } from '@workspace-ui/client/request-options';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { DraftStore } from '@workspace-ui/context/draft-store';
import type { HalvetBotService } from '../../options/bot-service';
import { draftAddress, SessionSaveQueue } from './session-save-queue';

interface QueueScope {
  /** Ends all requests. */
  signal?: AbortSignal;
  scopeKey?: string;
  /** Keeps the messages over a reload or crash. */
  drafts?: DraftStore;
}

type Listener = (queue: SessionSaveQueue, failure?: Error) => void;

const queues = new WeakMap<AbortSignal, Map<string, MessagePersistenceQueue>>();

/** The messages that are still to be saved, in one queue per session. */
export class MessagePersistenceQueue {
  readonly #closing = new AbortController();
  readonly #signal: AbortSignal;
  readonly #sessions = new Map<string, SessionSaveQueue>();
  readonly #listeners = new Set<Listener>();

  private constructor(
    signal: AbortSignal | undefined,
    readonly drafts: DraftStore | undefined,
  ) {
    this.#signal = joinSignals(signal, this.#closing.signal);
  }

  /**
   * Returns the queue of a scope, whose requests all end with `signal`. It outlives the console, so that the
   * next one still finds what the server doesn't have yet.
   */
  static for({ signal, scopeKey = '', drafts }: QueueScope): MessagePersistenceQueue {
    if (!signal) return new MessagePersistenceQueue(undefined, drafts);
    const byScope = queues.get(signal) ?? new Map<string, MessagePersistenceQueue>();
    queues.set(signal, byScope);
    const known = byScope.get(scopeKey);
    if (known && !known.#signal.aborted) return known;
    const queue = new MessagePersistenceQueue(signal, drafts);
    byScope.set(scopeKey, queue);
    return queue;
  }

  get hasWaiting(): boolean {
    return [...this.#sessions.values()].some(({ waiting }) => waiting.length > 0);
  }

  subscribe(listener: Listener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** Returns a session's queue, if anything was ever saved through it. */
  find(sessionId: string | undefined): SessionSaveQueue | undefined {
    return sessionId === undefined ? undefined : this.#sessions.get(sessionId);
  }

  /** Also finds what a page that has closed since couldn't save. */
  async restore(service: HalvetBotService, sessionId: string): Promise<SessionSaveQueue | undefined> {
    if (!this.find(sessionId)) {
      const kept = await this.drafts?.read(draftAddress(sessionId));
      // Another load of the session may have restored them meanwhile.
      if (Array.isArray(kept?.value) && !this.find(sessionId)) {
        this.#open(sessionId).restore(service, kept.value.filter(isMessage));
      }
    }
    return this.find(sessionId);
  }

  /** Keeps the messages of a running turn, which aren't to be saved yet. */
  keep(sessionId: string, unfinished: readonly HalvetBotMessage[]): void {
    this.#open(sessionId).keep(unfinished);
  }

  /** A turn holds a message back by handing it over later. */
  save(
    service: HalvetBotService,
    sessionId: string,
    messages: readonly HalvetBotMessage[],
    conversation: readonly HalvetBotMessage[],
  ): void {
    if (messages.length > 0) this.#open(sessionId).add(service, messages, conversation);
  }

  forget(sessionId: string): void {
    this.#open(sessionId).forget();
  }

  /** Ends all saves, which would now reach the wrong place. */
  close(): void {
    this.#closing.abort();
  }

  #open(sessionId: string): SessionSaveQueue {
    const known = this.#sessions.get(sessionId);
    if (known) return known;
    const queue = new SessionSaveQueue(sessionId, {
      signal: this.#signal,
      drafts: this.drafts,
      onChange: (failure) => {
        // A conversation that moved to a new session is found under both ids.
        this.#sessions.set(queue.sessionId, queue);
        for (const listener of [...this.#listeners]) listener(queue, failure);
      },
    });
    this.#sessions.set(sessionId, queue);
    return queue;
  }
}

/** An earlier version may have kept something else. */
const isMessage = (value: unknown): value is HalvetBotMessage =>
  isPlainObject(value) && typeof value.id === 'string' && Array.isArray(value.parts);
