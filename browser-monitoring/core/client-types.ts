import type { BrowserConfig, ConfigLayer } from '../config/browser-config';
import type { BatchSender } from '../sending/batch-sender';
import type { Subject, SubjectDefinition } from '../subjects/subject';
import type { DestroyAgent } from './destroy-agent';
import type { Fields, MonitoringEvent, ReportedEvent } from './events';

/** A falsy result drops the event. */
type Step<Event> = (event: Event) => Event | false | null | undefined;

export interface Pipelines {
  beforeReport: ReportedEvent;
  report: ReportedEvent;
  beforeBuild: ReportedEvent;
  build: MonitoringEvent;
  beforeSend: MonitoringEvent;
}

export type Hooks = { [Name in keyof Pipelines]: Step<Pipelines[Name]> } & {
  init(): void;
  start(): void;
  config(): void;
  beforeConfig(change: ConfigLayer): void;
  beforeDestroy(): void;
  provide(name: string): void;
  send(event: MonitoringEvent): void;
};

export interface Integration {
  name: string;
  setup(client: Client): void;
  tearDown?(): void;
}

export type InitConfig = ConfigLayer & { bid: string; integrations?: Integration[] };

export interface ContextStore {
  set(key: string, value: unknown): ContextStore;
  merge(values: Fields): ContextStore;
  delete(key: string): ContextStore;
  clear(): ContextStore;
  get(key: string): string | undefined;
  /** Returns a copy of all values as texts, not one text. */
  toString(): Record<string, string>;
}

export type EarlyLoaderItem = [command: string, ...Parameters<ProvidedMembers['precollect']>];

/** The members that plug-ins add to the client with `provide`. */
export interface ProvidedMembers {
  context: ContextStore;
  setFilter(key: string, predicate: (value: never) => boolean): void;
  initSubject<Value, Later>(definition: SubjectDefinition<Value, Later>): Subject<Value, Later>;
  getSubject(name: string): Subject<unknown> | undefined;
  privateSubject: Record<string, Subject<unknown>>;
  applyIntegrations(integrations: Integration[]): void;
  precollect(kind: string, data: unknown, timestamp?: number, url?: string): void;
  savePreStartDataToDb(events: ReportedEvent[]): void;
  captureException(error: unknown, extra?: Fields): void;
  reportResourceError(element: { tagName: string; url: string }): void;
  reportSri(description: { url: string }): void;
  sendEvent(event: unknown): void;
  sendLog(log: unknown): void;
  sendPageview(pid: string): void;
  wrapXhr(Request: typeof XMLHttpRequest): typeof XMLHttpRequest;
  wrapFetch(ownFetch: typeof fetch): typeof fetch;
  detectBlankScreen(): void;
  reloadPlugin(name: string, options?: object): void;
  create(): Client;
  /** The listeners and the long tasks of the time before the monitors are installed. */
  pcErr(event: Event): void;
  pcRej(event: PromiseRejectionEvent): void;
  pp: { entries: PerformanceEntry[]; observer: PerformanceObserver };
  /** Errors that a loader script collected before the client existed. */
  p: { a: EarlyLoaderItem[] & { observe?(observer: (item: EarlyLoaderItem) => void): void } };
}

export interface ClientCore {
  init(config: InitConfig): void;
  set(change: ConfigLayer): void;
  /** Returns the merged configuration, which exists from `init` on. */
  config(change?: ConfigLayer): (BrowserConfig & Pick<InitConfig, 'integrations'>) | undefined;
  provide<Name extends keyof ProvidedMembers>(name: Name, value: ProvidedMembers[Name]): void;
  start(): void;
  report(event: ReportedEvent | undefined): void;
  build(event: ReportedEvent): void;
  send(event: MonitoringEvent): void;
  destroy(): void;
  on<Name extends keyof Hooks>(name: Name, handler: Hooks[Name]): void;
  off<Name extends keyof Hooks>(name: Name, handler: Hooks[Name]): void;
  getBuilder(): { build(event: ReportedEvent): MonitoringEvent };
  getSender(): BatchSender | undefined;
  getPreStartQueue(): ReportedEvent[];
  destroyAgent: DestroyAgent;
}

/** Called with a member's name, as in `client('context.set', key, value)`, it waits until that member exists. */
export interface Client extends ClientCore, Partial<ProvidedMembers> {
  (command: string, ...args: unknown[]): unknown;
}
