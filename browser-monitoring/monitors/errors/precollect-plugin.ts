import { type BrowserConfig, monitorOptions } from '../../config/browser-config';
import type { Client, EarlyLoaderItem, ProvidedMembers } from '../../core/client-types';
import type { Fields } from '../../core/events';
import { pageSnapshot, runWithOverrides } from '../../core/page-snapshot';
import { allOf, observeTiming, onEvent } from '../../subjects/page-subjects';
import { JS_ERROR_DEFAULTS } from './js-error-monitor';
import { failedElement } from './resource-error-monitor';

type Consumer = 'reportSri' | 'reportResourceError' | 'captureException';
type MethodMap = Readonly<Record<string, Consumer>>;
type KindsByConsumer = Partial<Record<string, string[]>>;
type Precollect = ProvidedMembers['precollect'];

/** The waiting items of each kind. A kind is removed once its consumer has been provided. */
type PrecollectStore = Map<string, [data: unknown, snapshot: Fields][]>;

/** Each kind of early error, with the member of the client that reports it. */
export const EV_METHOD_MAP: MethodMap = {
  sri: 'reportSri',
  st: 'reportResourceError',
  err: 'captureException',
  reject: 'captureException',
};

const EARLY_MS = 300_000;

/** Keeps the errors that happen before their monitor is installed, and hands them over when it is. */
export function PrecollectPlugin(client: Client, methods = EV_METHOD_MAP): void {
  const store = createStore(methods);
  client.on('provide', getConsumeStored(client, store, reverseMap(methods)));
  client.on('init', () => {
    const precollect = getStoreOrConsume(client, store, methods);
    takeOverEarlyLoader(client, precollect);
    client.provide('precollect', precollect);
  });
}

export const createStore = (methods: MethodMap): PrecollectStore =>
  new Map(Object.keys(methods).map((kind) => [kind, []]));

/** Returns the kinds of each consumer. */
export function reverseMap(methods: MethodMap): KindsByConsumer {
  const kinds: KindsByConsumer = {};
  for (const [kind, consumer] of Object.entries(methods))
    kinds[consumer] = [...(kinds[consumer] ?? []), kind];
  return kinds;
}

/** Returns the function that reports an item at once if its consumer exists, and stores it otherwise. */
export function getStoreOrConsume(client: Client, store: PrecollectStore, methods: MethodMap): Precollect {
  const config = client.config()!;
  return (kind, data, timestamp = Date.now(), url = location.href) => {
    const [items, consumer] = [store.get(kind), methods[kind]];
    if (!items || !consumer || !filterIfPluginDisabled(config, kind)) return;
    const snapshot = { ...pageSnapshot(client), timestamp, url };
    if (client[consumer]) runWithOverrides(client, snapshot, () => client(consumer, data));
    else items.push([data, snapshot]);
  };
}

/** Returns the `provide` handler that passes the stored items to their new consumer. */
export const getConsumeStored =
  (client: Client, store: PrecollectStore, kindsByConsumer: KindsByConsumer) =>
  (name: string): void => {
    for (const kind of kindsByConsumer[name] ?? []) {
      const items = store.get(kind) ?? [];
      // From now on the monitor has listeners of its own.
      store.delete(kind);
      for (const [data, snapshot] of items) runWithOverrides(client, snapshot, () => client(name, data));
    }
  };

export function filterIfPluginDisabled(config: BrowserConfig, kind: string): boolean {
  const options = monitorOptions(config, 'jsError', JS_ERROR_DEFAULTS) ?? JS_ERROR_DEFAULTS;
  return { err: options.onerror, reject: options.onunhandledrejection }[kind] !== false;
}

/** Listens for errors and long tasks from the moment the module is loaded, for the first five minutes. */
export function installEarlyListeners(client: Client): void {
  client.pcErr = (event) =>
    event.target instanceof Element
      ? client('precollect', 'st', failedElement(event.target))
      : client('precollect', 'err', (event as ErrorEvent).error);
  client.pcRej = ({ reason }) => client('precollect', 'reject', reason);
  const entries: PerformanceEntry[] = [];
  const observer = observeTiming('longtask', (entry) => entries.push(entry), true);
  if (observer) client.pp = { entries, observer };

  const stop = allOf([
    onEvent(window, 'error', client.pcErr),
    onEvent(window, 'unhandledrejection', client.pcRej),
    () => observer?.disconnect(),
  ]);
  setTimeout(stop, EARLY_MS);
}

/** Handles the errors that a loader script collected before this module was there. */
function takeOverEarlyLoader({ p }: Client, precollect: Precollect): void {
  const handle = ([, ...item]: EarlyLoaderItem) => precollect(...item);
  p?.a.splice(0).forEach(handle);
  p?.a.observe?.(handle);
}
