import { toError } from '@shared/thrown-values';
import { type Observable, ValueStore } from '@ui-base/state/value-store';
import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import { joinSignals } from '@workspace-ui/client/request-options';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { DraftStore } from '@workspace-ui/context/draft-store';
import { attachSpansToData } from '@workspace-ui/monitoring/data-spans';
import { type MonitoringBinding, type Span, startSpan } from '@workspace-ui/monitoring/span';
import type { ChatInput, HalvetBotService, MemoryCommitResult } from '../../options/bot-service';
import { type SchedulerOptions, SessionCommitScheduler } from '../automatic-commit/session-commit-scheduler';
import { type ChatContext, STOP_WAIT_MS } from './chat-context';
import { ChatTurn } from './chat-turn';
import { type ConversationState, initialConversationState, type StatePatch } from './conversation-state';
import { InterruptedTurns } from './interrupted-turns';
import { loadConversationHistory } from './load-conversation-history';
import { MessagePersistenceQueue } from './message-persistence-queue';

export interface ChatStoreOptions {
  sessionId?: string;
  enabled?: boolean;
  /** Shown instead of loading the session's history. */
  initialMessages?: readonly HalvetBotMessage[];
  /** False if the server saves the messages itself. */
  persist?: boolean;
  /** Ends all requests, including the saves that outlive the store. */
  signal?: AbortSignal;
  scopeKey?: string;
  /** Keeps what the server doesn't have yet when the page closes. */
  drafts?: DraftStore;
  analytics?: AnalyticsEmitter;
  monitoring?: MonitoringBinding;
  commit?: HalvetBotService['commitSession'];
  automaticCommit?: Pick<SchedulerOptions, 'recoveryKey' | 'readTask' | 'onAccepted' | 'resolveTask'>;
}

interface RunningRequest {
  controller: AbortController;
  context: ChatContext;
  turn?: ChatTurn;
  leavesAfterwards?: boolean;
  /** Never rejects. */
  ended?: Promise<unknown>;
}

/** One conversation with the bot. It runs one request at a time: a turn or a history load. */
export class ConsoleChatStore implements Observable<ConversationState> {
  readonly scheduler: SessionCommitScheduler | undefined;
  readonly #service: HalvetBotService;
  readonly #options: ChatStoreOptions;
  readonly #state: ValueStore<ConversationState>;
  readonly #saves: MessagePersistenceQueue;
  readonly #interrupted = new InterruptedTurns();
  readonly #undelivered: ChatInput[] = [];
  #lifetime = new AbortController();
  #request: RunningRequest | undefined;
  /** Resolves when the turns that were left have queued their messages. */
  #leftTurns: Promise<unknown> = Promise.resolve();
  #isActive = false;
  #stopScheduler: (() => void) | undefined;
  #stopFollowingSaves: (() => void) | undefined;

  constructor(service: HalvetBotService, options: ChatStoreOptions = {}) {
    const { sessionId, enabled = true, initialMessages, commit, automaticCommit } = options;
    this.#service = service;
    this.#options = options;
    const fresh = initialConversationState(sessionId, enabled && !initialMessages);
    this.#state = new ValueStore({ ...fresh, messages: initialMessages ?? [] });
    this.#saves = MessagePersistenceQueue.for(options);
    this.scheduler =
      commit &&
      automaticCommit &&
      new SessionCommitScheduler({
        ...automaticCommit,
        commit,
        signal: options.signal,
        serverSaves: this.#serverSaves,
        getState: this.getSnapshot,
        waitForWrites: async (id) => this.#saves.find(id)?.flush(),
        onChange: () => this.#update({}),
      });
  }

  readonly subscribe = (listener: () => void) => this.#state.subscribe(listener);
  readonly getSnapshot = () => this.#state.getSnapshot();

  start(): void {
    this.#isActive = this.#options.enabled !== false;
    this.#lifetime = new AbortController();
    if (!this.#isActive) return;
    this.#stopFollowingSaves = this.#saves.subscribe((queue, failure) => {
      if (failure) this.#reportFailedSave(failure);
      const isShown = queue === this.#saves.find(this.getSnapshot().sessionId);
      if (isShown) this.#update({ persistenceError: queue.error });
    });
    this.#stopScheduler = this.scheduler?.start(() => {
      void this.scheduler?.leave(true);
      if (this.#request?.turn) this.#request.controller.abort();
    });
    this.scheduler?.updateIdleTimer();
    if (!this.#options.initialMessages) void this.reload();
  }

  /** Saves a running turn, unless the scope changed: that would reach the wrong place. */
  stop({ scopeChanged = false } = {}): void {
    if (scopeChanged) {
      this.#lifetime.abort();
      this.#saves.close();
    }
    this.#leaveRequest();
    const leaving = this.#isActive && this.scheduler?.leave(true);
    this.#stopScheduler?.();
    this.#stopFollowingSaves?.();
    this.#isActive = false;
    const lifetime = this.#lifetime;
    void Promise.all([leaving, this.#leftTurns]).then(() => lifetime.abort());
  }

  /**
   * Starts a turn and resolves when its reply has ended. During a reply, it steers that reply instead.
   * `onSession` is called once the turn has a session to be saved to, which may need to be created first.
   */
  readonly send = async (
    given: string | ChatInput,
    onDelivered?: () => void,
    onSession?: () => void,
  ): Promise<boolean> => {
    const input = typeof given === 'string' ? { text: given, attachments: [] } : given;
    const isEmpty = !input.text.trim() && !input.attachments.length && !input.references?.length;
    if (!this.#isActive || isEmpty) return false;
    if (this.#request) return this.#request.turn?.steer(input) ?? false;
    return this.#run((request) => {
      request.turn = new ChatTurn(request.context, input, onDelivered, onSession);
      return request.turn.run();
    });
  };

  /** Stops the running request. A reply is first interrupted at the server. */
  readonly abort = async (): Promise<void> => {
    const request = this.#request;
    if (!request) return;
    const { sessionId, status } = this.getSnapshot();
    const { signal, update } = request.context;
    const stop = () => request.controller.abort();
    const timer = setTimeout(stop, STOP_WAIT_MS);
    try {
      if (sessionId && status === 'streaming') await this.#service.interrupt?.(sessionId, signal);
    } catch (error) {
      if (!signal.aborted) update({ error: toError(error) });
    }
    clearTimeout(timer);
    stop();
  };

  /**
   * Stops a reply that nobody follows any more. The server may go on without a listener, and would then carry out
   * answers that the user can give again later. Never rejects.
   */
  readonly interruptUnheard = async (): Promise<void> => {
    const { sessionId } = this.getSnapshot();
    if (!sessionId || this.#lifetime.signal.aborted) return;
    // Not the store's signal, which ends with the store.
    const signal = joinSignals(this.#options.signal, AbortSignal.timeout(STOP_WAIT_MS));
    await this.#service.interrupt?.(sessionId, signal).catch(() => {});
  };

  /** Ends a running reply, and resolves when the conversation is saved. Call before the scope changes. */
  readonly finish = async (): Promise<void> => {
    const request = this.#request;
    if (request?.turn) {
      void this.interruptUnheard();
      request.controller.abort();
      await request.ended;
    }
    await this.#saves.find(this.getSnapshot().sessionId)?.flush();
  };

  /** Call before the page closes. */
  readonly keepUnfinished = (): void => this.#request?.turn?.keepUnfinished();

  /** Also counts other conversations of the scope, whose saves are repeated too. */
  readonly hasUnsavedMessages = (): boolean => this.#saves.hasWaiting;

  readonly reload = async (): Promise<void> => {
    const { sessionId } = this.getSnapshot();
    if (!this.#isActive || this.#request || !sessionId) return;
    await this.#run(({ context }) =>
      loadConversationHistory(context, sessionId, async () => {
        const saves = await this.#saves.restore(this.#service, sessionId);
        if (saves) this.#interrupted.remember(saves.waiting);
        return saves;
      }),
    );
  };

  /** Switches to a session or, without an id, to a new conversation. */
  readonly selectSession = (sessionId?: string): void => {
    this.#leaveRequest();
    const left = this.getSnapshot().sessionId;
    if (left && left !== sessionId && !this.#saves.find(left)?.isForgotten) void this.scheduler?.leave();
    this.#undelivered.length = 0;
    this.#update(initialConversationState(sessionId, this.#isActive));
    void this.reload();
  };

  /** Lets the automatic commit run now, or when the running reply has ended. */
  readonly leaveConversation = (): void => {
    if (this.#request?.turn) this.#request.leavesAfterwards = true;
    else if (this.#isActive) void this.scheduler?.leave();
  };

  /** Replaces the messages, unless a request is running. */
  readonly setMessages = (messages: readonly HalvetBotMessage[]): void => {
    if (this.#request) return;
    this.#undelivered.length = 0;
    this.#update({ messages });
  };

  /** Call when a session was removed: nothing more is saved to it. */
  readonly forgetSession = (sessionId: string): void => this.#saves.forget(sessionId);

  /** Commits the shown session to memory, once all its messages are saved. */
  readonly commitSession = async (
    sessionId: string,
    callerSignal: AbortSignal,
    options: { retryUnconfirmed?: boolean } = {},
  ): Promise<MemoryCommitResult> => {
    const signal = this.#joinSignals(callerSignal);
    await this.#saves.find(sessionId)?.flush();
    const state = this.getSnapshot();
    if (!this.#isActive || state.sessionId !== sessionId || state.status !== 'idle') {
      throw new DOMException('The session changed', 'AbortError');
    }
    if (this.scheduler) return this.scheduler.submit(signal, options);
    return this.#options.commit?.(sessionId, signal) ?? { status: 'failed' };
  };

  get #serverSaves(): boolean {
    return this.#options.persist === false || !this.#service.saveMessage;
  }

  async #run<T>(work: (request: RunningRequest) => Promise<T>): Promise<T> {
    const controller = new AbortController();
    const isCurrent = () => this.#request?.controller === controller;
    const context: ChatContext = {
      service: this.#service,
      analytics: this.#options.analytics,
      monitoring: this.#options.monitoring,
      signal: this.#joinSignals(controller.signal),
      storeSignal: this.#joinSignals(),
      undelivered: this.#undelivered,
      isCurrent,
      getState: this.getSnapshot,
      update: (patch, span) => isCurrent() && this.#update(patch, span),
      // A server that saves the conversation itself can finish the reply alone.
      interruptUnheard: () => this.#serverSaves || this.interruptUnheard(),
      keep: (sessionId, unfinished) => {
        if (!this.#serverSaves) this.#saves.keep(sessionId, unfinished);
      },
      save: (sessionId, messages, conversation) => {
        this.#interrupted.remember(messages);
        if (!this.#serverSaves) this.#saves.save(this.#service, sessionId, messages, conversation);
      },
    };
    const request: RunningRequest = { controller, context };
    this.#request = request;
    try {
      const result = work(request);
      request.ended = result.catch(() => {});
      return await result;
    } finally {
      if (isCurrent()) {
        this.#request = undefined;
        if (request.leavesAfterwards) this.leaveConversation();
      }
    }
  }

  #leaveRequest(): void {
    const request = this.#request;
    this.#request = undefined;
    if (request?.turn) {
      request.context.interruptUnheard();
      this.#leftTurns = Promise.all([this.#leftTurns, request.turn.saveUnfinished()]);
    }
    request?.controller.abort();
  }

  #update(patch: StatePatch, span?: Span): void {
    const before = this.getSnapshot();
    const state = { ...before, ...patch };
    const hasLoaded = before.status === 'loading' && state.status === 'idle';
    const messages = hasLoaded ? this.#interrupted.mark(state.messages) : state.messages;
    if (span) for (const data of [messages, state.streaming]) attachSpansToData(span.binding, data, [span]);
    const saves = this.#saves.find(state.sessionId);
    this.#state.set({
      ...state,
      // The bot knows a running reply by the session that it began in.
      sessionId: state.status === 'streaming' ? state.sessionId : (saves?.sessionId ?? state.sessionId),
      messages,
      refusedIds: saves?.refusedIds,
      memoryCommit: this.scheduler?.submission(state),
    });
    if (this.#isActive) this.scheduler?.updateIdleTimer();
  }

  #reportFailedSave(error: Error): void {
    const { monitoring } = this.#options;
    if (!monitoring) return;
    const kind = this.#service.within ? 'storage' : 'host-service';
    startSpan(monitoring, 'reply-persistence')?.fail('console_chat_history_save_fail', error, kind);
  }

  #joinSignals(own?: AbortSignal): AbortSignal {
    const signals = [own, this.#lifetime.signal, this.#options.signal];
    return AbortSignal.any(signals.filter((signal) => signal !== undefined));
  }
}
