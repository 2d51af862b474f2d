import type { Client } from '../../core/client-types';
import type { ReportedEvent } from '../../core/events';
import { globalRegistry, type InternalError } from '../../core/registry';
import { normalizeError } from './normalize-error';

type ObservableArray<T> = T[] & { observe(observer: (item: T) => void): void };

/** Reports the client's own failures, in a small share of the sessions and through one client of the page. */
export function ObserveErrorPlugin(client: Client, rate = 0.001): void {
  const { errors } = globalRegistry();
  if ('observe' in errors || Math.random() >= rate) return;
  let isReporting = false;
  const report = (error: InternalError) => {
    // A broken sampling filter fails again for the report of its own failure.
    if (isReporting) return;
    isReporting = true;
    client.report(buildSelfErrorEvent(error));
    isReporting = false;
  };
  errors.forEach(report);
  toObservableArray(errors).observe(report);
}

export function buildSelfErrorEvent([thrown, extra = {}]: InternalError): ReportedEvent | undefined {
  const error = normalizeError(thrown);
  return (
    error && {
      ev_type: 'js_error',
      payload: { error, breadcrumbs: [], extra },
      extra: { bid: 'gantrel_sdk' },
    }
  );
}

/** Makes the array itself tell observers of each pushed item. */
export function toObservableArray<T>(items: T[]): ObservableArray<T> {
  const observers: ((item: T) => void)[] = [];
  return Object.assign(items, {
    observe: (observer: (item: T) => void) => void observers.push(observer),
    push(...added: T[]) {
      for (const observer of observers) added.forEach(observer);
      return Array.prototype.push.apply(items, added);
    },
  });
}
