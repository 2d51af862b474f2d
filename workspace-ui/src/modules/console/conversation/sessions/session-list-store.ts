import { toError } from '@shared/thrown-values';
import { type Observable, ValueStore } from '@ui-base/state/value-store';
import { beginMonitoredOperation, type OperationName } from '@workspace-ui/monitoring/monitored-operation';
import type { MonitoringBinding } from '@workspace-ui/monitoring/span';
import { type BotSessionSummary, type HalvetBotService, serviceWithin } from '../../options/bot-service';
import { localizeBotError } from '../service/bot-errors';
import { withTimeLimit } from '../service/request-limits';

export interface SessionList {
  sessions: readonly BotSessionSummary[];
  isLoading: boolean;
  error?: Error;
}

export interface SessionListOptions {
  signal?: AbortSignal;
  monitoring?: MonitoringBinding;
  /** Used for renameable sessions when the service has no `renameSession`. */
  fallbackRename?: HalvetBotService['renameSession'];
}

/** Without an answer, the next change would be refused for ever. */
const CHANGE_LIMIT_MS = 30_000;

type Request<T> = (service: HalvetBotService, signal: AbortSignal) => Promise<T>;

/** The server's sessions. A change is refused while another is running. */
export class SessionListStore implements Observable<SessionList> {
  readonly #list = new ValueStore<SessionList>({ sessions: [], isLoading: false });
  readonly subscribe = this.#list.subscribe;
  readonly getSnapshot = this.#list.getSnapshot;
  #lifetime = AbortSignal.abort();
  #load: AbortController | undefined;
  #isChanging = false;

  constructor(
    readonly service: HalvetBotService,
    readonly options: SessionListOptions = {},
  ) {}

  /** Loads the list. Returns a function that aborts all requests. */
  start(): () => void {
    const controller = new AbortController();
    const { signal } = this.options;
    this.#lifetime = signal ? AbortSignal.any([controller.signal, signal]) : controller.signal;
    void this.refresh();
    return () => controller.abort();
  }

  readonly refresh = async (): Promise<void> => {
    if (this.#lifetime.aborted) return;
    this.#load?.abort();
    this.#load = new AbortController();
    const signal = AbortSignal.any([this.#lifetime, this.#load.signal]);
    this.#update({ isLoading: true, error: undefined });
    const sessions = await this.#request(
      (service) => service.listSessions(signal),
      signal,
      'console_session_list_load',
    );
    if (signal.aborted) return;
    this.#update({ isLoading: false, ...(sessions && { sessions: sessions.map(this.#withRenameFlag) }) });
  };

  readonly create = (): Promise<BotSessionSummary | undefined> =>
    this.#change(
      (service, signal) => service.createSession(signal),
      (session) => [this.#withRenameFlag(session), ...this.#without(session.id)],
      'console_session_create',
    );

  /** Rejects with the reason if the server hasn't done it. */
  readonly remove = async (id: string): Promise<boolean> => {
    const request: Request<true> = (service, signal) => service.removeSession(id, signal).then(() => true);
    return this.#isDone(this.#change(request, () => this.#without(id), 'console_session_delete'));
  };

  /** Rejects with the reason if the server hasn't done it. */
  readonly rename = async (id: string, title: string): Promise<boolean> => {
    const rename = this.service.renameSession?.bind(this.service) ?? this.options.fallbackRename;
    if (!rename || !this.getSnapshot().sessions.some((each) => each.id === id && each.canRename))
      return false;
    const renamed = () =>
      this.getSnapshot().sessions.map((each) => (each.id === id ? { ...each, title } : each));
    return this.#isDone(this.#change((_, signal) => rename(id, title, signal).then(() => true), renamed));
  };

  async #isDone(change: Promise<true | undefined>): Promise<boolean> {
    const isDone = (await change) ?? false;
    const { error } = this.getSnapshot();
    if (!isDone && error) throw localizeBotError(error);
    return isDone;
  }

  async #change<T>(
    request: Request<T>,
    apply: (result: T) => BotSessionSummary[],
    name?: OperationName,
  ): Promise<T | undefined> {
    if (this.#isChanging || this.#lifetime.aborted) return undefined;
    this.#isChanging = true;
    this.#update({ error: undefined });
    const limited: Request<T> = (service, signal) =>
      withTimeLimit(CHANGE_LIMIT_MS, signal, (within) => request(service, within));
    const result = await this.#request(limited, this.#lifetime, name);
    this.#isChanging = false;
    if (result === undefined) return undefined;
    // A load that began before the change would undo it.
    this.#load?.abort();
    this.#update({ sessions: apply(result), isLoading: false });
    return result;
  }

  /** Resolves to undefined if the request failed or was aborted. */
  async #request<T>(request: Request<T>, signal: AbortSignal, name?: OperationName): Promise<T | undefined> {
    const operation = name && beginMonitoredOperation(this.options.monitoring, name, signal);
    try {
      const result = await request(serviceWithin(this.service, operation?.span), signal);
      signal.throwIfAborted();
      operation?.ready(Array.isArray(result) ? { sessionCount: result.length } : {});
      return result;
    } catch (error) {
      operation?.fail(error, this.service.within ? 'protocol' : 'host-service', signal);
      if (!signal.aborted) this.#update({ error: toError(error) });
      return undefined;
    }
  }

  readonly #withRenameFlag = (session: BotSessionSummary): BotSessionSummary => ({
    ...session,
    canRename: session.canRename ?? this.service.renameSession !== undefined,
  });

  #without(id: string): BotSessionSummary[] {
    return this.getSnapshot().sessions.filter((session) => session.id !== id);
  }

  #update(patch: Partial<SessionList>): void {
    this.#list.set({ ...this.getSnapshot(), ...patch });
  }
}
