import { type BrowserConfig, monitorOptions } from '../../config/browser-config';
import type { Client } from '../../core/client-types';
import type { Fields } from '../../core/events';
import { pageSnapshot, runWithOverrides } from '../../core/page-snapshot';
import { allOf, observeTiming, onEvent } from '../../subjects/page-subjects';
import { JS_ERROR_DEFAULTS } from './js-error-monitor';
import { failedElement } from './resource-error-monitor';

type Consumer = 'reportSri' | 'reportResourceError' | 'captureException';

/** Each kind of early error, with the member of the client that reports it. */
export const EV_METHOD_MAP: Readonly<Record<string, Consumer>> = {
  sri: 'reportSri',
  st: 'reportResourceError',
  err: 'captureException',
  reject: 'captureException',
};

const EARLY_MS = 300_000;

/** Keeps the errors that happen before their monitor is installed, and hands them over when it is. */
export function PrecollectPlugin(client: Client, methods = EV_METHOD_MAP): void {
  const store = new Map(
    Object.keys(methods).map((kind) => [kind, [] as [data: unknown, snapshot: Fields][]]),
  );

  client.on('provide', (name) => {
    for (const [kind, items] of store) {
      if (methods[kind] !== name) continue;
      // From now on the monitor has listeners of its own.
      store.delete(kind);
      for (const [data, snapshot] of items) runWithOverrides(client, snapshot, () => client(name, data));
    }
  });

  client.on('init', () => {
    const config = client.config()!;
    client.provide('precollect', (kind, data, timestamp = Date.now(), url = location.href) => {
      if (filterIfPluginDisabled(config, kind))
        store.get(kind)?.push([data, { ...pageSnapshot(client), timestamp, url }]);
    });
  });
}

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
