import type { MonitoringBinding, Span } from './span';

// By data object and scope. What a switched-off controller made is void by itself.
const producers = new WeakMap<object, Map<string, readonly Span[]>>();

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Remembers which work made this data, so that a failure to show it leads back there. */
export function attachSpansToData(binding: MonitoringBinding, data: unknown, spans: readonly Span[]): void {
  const available = spans.filter((span) => span.available);
  if (!isObject(data) || !available.length || !binding.active()) return;
  const scopes = producers.get(data) ?? new Map();
  producers.set(data, scopes.set(binding.dataScope(), available));
}

/** For an answer whose parts are handed on by themselves. */
export function attachSpansToResult(binding: MonitoringBinding, result: object, span: Span): void {
  for (const data of [result, ...Object.values(result)]) attachSpansToData(binding, data, [span]);
}

export function spansForData(binding: MonitoringBinding, data: readonly unknown[]): Span[] {
  if (!binding.controller.options) return [];
  const scope = binding.dataScope();
  const spans = data.filter(isObject).flatMap((item) => producers.get(item)?.get(scope) ?? []);
  return [...new Set(spans)].filter((span) => span.available);
}
