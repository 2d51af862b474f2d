import type { MonitoringBinding, Span } from './span';

// Spans by data object and scope. Those of a disabled controller become invalid automatically.
const producers = new WeakMap<object, Map<string, readonly Span[]>>();

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Records which spans produced this data, so that a render failure can be traced to them. */
export function attachSpansToData(binding: MonitoringBinding, data: unknown, spans: readonly Span[]): void {
  const available = spans.filter((span) => span.available);
  if (!isObject(data) || !available.length || !binding.active()) return;
  const scopes = producers.get(data) ?? new Map();
  producers.set(data, scopes.set(binding.dataScope(), available));
}

/** Also attaches the span to a result's parts, which may be passed on separately. */
export function attachSpansToResult(binding: MonitoringBinding, result: object, span: Span): void {
  for (const data of [result, ...Object.values(result)]) attachSpansToData(binding, data, [span]);
}

export function spansForData(binding: MonitoringBinding, data: readonly unknown[]): Span[] {
  if (!binding.controller.options) return [];
  const scope = binding.dataScope();
  const spans = data.filter(isObject).flatMap((item) => producers.get(item)?.get(scope) ?? []);
  return [...new Set(spans)].filter((span) => span.available);
}

/** Returns `derived`, recorded as produced by the spans that produced `source`. */
export function inheritSpans<T>(binding: MonitoringBinding | undefined, derived: T, source: unknown): T {
  if (binding) attachSpansToData(binding, derived, spansForData(binding, [source]));
  return derived;
}
