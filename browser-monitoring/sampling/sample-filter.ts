/*
 * Tests an event against a tree of sampling filters. Rules are the leaves: each looks up a field
 * by its dotted path and compares it with texts converted to the field's type. `and` and `or`
 * combine their children's results.
 */
import type { SampleFilter } from '../config/browser-config';
import { isRecord, type MonitoringEvent } from '../core/events';
import { globalRegistry } from '../core/registry';

/** A filter that throws, such as one with a broken expression, doesn't match. */
export function matchesFilter(filter: SampleFilter, event: MonitoringEvent): boolean {
  try {
    if (filter.type === 'rule') return compare(valueAt(event, filter.field), filter.op, filter.values);
    const matches = (child: SampleFilter) => matchesFilter(child, event);
    // Without children, `and` matches and `or` doesn't. A child that throws counts as false by
    // itself, and its siblings are still considered.
    return filter.type === 'and' ? filter.children.every(matches) : filter.children.some(matches);
  } catch (error) {
    globalRegistry().errors.push([error]);
    return false;
  }
}

const valueAt = (event: MonitoringEvent, path: string): unknown =>
  path.split('.').reduce<unknown>((parent, name) => (isRecord(parent) ? parent[name] : undefined), event);

function compare(value: unknown, op: string, texts: string[]): boolean {
  // A missing field fails every operator, even `neq` and `not_regex`.
  if (value == null) return false;
  const operands = texts.map((text) => toTypeOf(value, text));
  const [first = Number.NaN] = operands;
  // A number or boolean has no `match`, so both pattern operators throw and the rule doesn't
  // match.
  const matchesPattern = () => (value as string).match(new RegExp(texts.join('|'))) !== null;
  switch (op) {
    case 'eq':
      return operands.some((operand) => operand === value);
    case 'neq':
      return operands.every((operand) => operand !== value);
    case 'gt':
      return value > first;
    case 'gte':
      return value >= first;
    case 'lt':
      return value < first;
    case 'lte':
      return value <= first;
    case 'regex':
      return matchesPattern();
    case 'not_regex':
      return !matchesPattern();
    default:
      return false;
  }
}

function toTypeOf(value: unknown, text: string): number | boolean | string {
  if (typeof value === 'number') return Number(text);
  return typeof value === 'boolean' ? text === '1' : String(text);
}
