/*
 * Turns the application's own events and logs into `custom` reports. Both entry points check the
 * input, sort its values into numeric metrics and textual categories, and pass the result to one
 * shared function that calls `client.report`.
 */
import type { Client } from '../core/client-types';
import { type Fields, isRecord, textForm } from '../core/events';

/** A profiling tool sets this property of the window to learn where each custom event comes from. */
const PROFILER_MARK = '__GANTREL_PROFILER__';

/** Provides `sendEvent` and `sendLog` for what the application itself wants to report. */
export function CustomPlugin(client: Client): void {
  // The second argument is the caller's original object, from which `attached_log` is copied only
  // if it is a string.
  const report = (payload: Fields, { attached_log }: Fields) =>
    client.report({
      ev_type: 'custom',
      payload: { ...payload, ...(typeof attached_log === 'string' && { attached_log }) },
    });

  client.provide('sendEvent', (event) => {
    // Input that is not a plain record, or that has no non-empty name, is ignored without an
    // error.
    if (!isRecord(event) || !isText(event.name)) return;
    const { name, metrics, categories } = event;
    // Metrics that aren't numbers are dropped, while categories are all kept as text: metrics `{
    // a: 1, b: '2' }` become `{ a: 1 }`, and categories `{ n: 3 }` become `{ n: '3' }`.
    report(
      {
        name,
        type: 'event',
        ...(isRecord(metrics) && { metrics: numbersOf(metrics) }),
        ...(isRecord(categories) && { categories: textsOf(Object.entries(categories)) }),
        ...(PROFILER_MARK in globalThis && { stacks: new Error().stack }),
      },
      event,
    );
  });

  client.provide('sendLog', (log) => {
    if (!isRecord(log) || !isText(log.content)) return;
    const { content, level = 'info', extra } = log;
    // One `extra` object is split by value type: `{ ms: 5, ok: true }` gives metrics `{ ms: 5 }`
    // and categories `{ ok: 'true' }`. If `extra` is not a record, `values` is false and spreading
    // it adds nothing.
    const values = isRecord(extra) && {
      metrics: numbersOf(extra),
      categories: textsOf(Object.entries(extra).filter((entry) => !hasNumber(entry))),
    };
    report({ content, type: 'log', level, ...values }, log);
  });
}

const isText = (value: unknown) => typeof value === 'string' && value !== '';

/**
 * Goes by type alone, so `NaN` counts as a number and the text `'5'` does not.
 */
const hasNumber = ([, value]: [string, unknown]) => typeof value === 'number';

const numbersOf = (values: Fields) => Object.fromEntries(Object.entries(values).filter(hasNumber));

const textsOf = (entries: [string, unknown][]) =>
  Object.fromEntries(entries.map(([key, value]) => [key, textForm(value)]));
