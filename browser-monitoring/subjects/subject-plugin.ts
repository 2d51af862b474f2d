import type { Client } from '../core/client-types';
import { globalRegistry } from '../core/registry';
import { type Source, Subject, type SubjectDefinition, type Subscriber } from './subject';

type Subjects = Record<string, Subject<unknown>>;

/** Provides the page's shared subjects, or this client's filtered view of them. */
export function SubjectPlugin(client: Client): void {
  const shared = globalRegistry().subject;
  const own: Subjects = {};
  const filters = new Map<string, ((value: never) => boolean)[]>();

  client.provide('privateSubject', own);
  client.provide('getSubject', (name) => shared[name]);
  client.provide('setFilter', (key, predicate) => filters.set(key, [...(filters.get(key) ?? []), predicate]));
  client.provide('initSubject', <Value, Later>(definition: SubjectDefinition<Value, Later>) => {
    const [name] = definition;
    const [key = ''] = name.split('_');
    if (!filters.has(key)) return subjectIn(shared, definition);
    const filtered: Source<Value, Later> = (next, attach) => {
      const passes = (value: Value) => filters.get(key)!.every((predicate) => predicate(value as never));
      attach(subjectIn(shared, definition).subscribe((value) => passes(value) && next(value)));
    };
    return subjectIn(own, [name, filtered]);
  });
}

/** Subscribes to a subject, which is looked up anew each time: an earlier one may have closed. */
export const listen = <Value, Later>(
  client: Client,
  definition: SubjectDefinition<Value, Later>,
  subscriber: Subscriber<Value, Later>,
): (() => void) => client.initSubject!(definition).subscribe(subscriber);

export function subjectIn<Value, Later>(
  subjects: Subjects,
  [name, source]: SubjectDefinition<Value, Later>,
  idleMs?: number,
): Subject<Value, Later> {
  const typed = subjects as unknown as Record<string, Subject<Value, Later>>;
  typed[name] ??= new Subject(source, () => delete subjects[name], idleMs);
  return typed[name];
}
