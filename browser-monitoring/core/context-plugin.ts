/*
 * Keeps a map of texts behind `client.context` and copies it into `extra.context` of each event at
 * the `report` hook. Later changes therefore don't reach an event that has passed the hook, and a
 * `context` in the event's overrides still wins when it is built.
 */
import type { Client, ContextStore } from './client-types';
import { textForm } from './events';

/** Provides the values that every event carries as its `context`. */
export function ContextPlugin(client: Client): void {
  const texts = new Map<string, string>();
  const context: ContextStore = {
    set: (key, value) => context.merge({ [key]: value }),
    merge(values) {
      for (const [key, value] of Object.entries(values)) texts.set(key, textForm(value));
      return context;
    },
    delete(key) {
      texts.delete(key);
      return context;
    },
    clear() {
      texts.clear();
      return context;
    },
    get: (key) => texts.get(key),
    toString: () => Object.fromEntries(texts),
  };
  client.provide('context', context);
  client.on('report', (event) => ({ ...event, extra: { ...event.extra, context: context.toString() } }));
}
