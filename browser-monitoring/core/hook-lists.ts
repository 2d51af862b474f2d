/*
 * Holds the handlers of each hook in order of registration and calls them in two ways. `notify`
 * gives each handler the same value and ignores results, while `run` hands the result of one
 * handler to the next.
 */
import type { Hooks, Pipelines } from './client-types';
import { logError, quietly } from './failures';

type Notification = Exclude<keyof Hooks, keyof Pipelines>;
type Handler = (value?: unknown) => unknown;

/** These happen once. A handler that is added afterwards runs at once. */
const MILESTONES: readonly string[] = ['init', 'start', 'beforeDestroy'];

export class HookLists {
  /**
   * `on` and `off` store a new array instead of changing the old one, so a pass in progress keeps
   * the handlers that it started with.
   */
  #handlers = new Map<string, Handler[]>();
  #passed = new Set<string>();

  on<Name extends keyof Hooks>(name: Name, handler: Hooks[Name]): void {
    if (this.#passed.has(name)) quietly(handler as Handler);
    else this.#handlers.set(name, [...this.#list(name), handler as Handler]);
  }

  off<Name extends keyof Hooks>(name: Name, handler: Hooks[Name]): void {
    const index = this.#list(name).indexOf(handler as Handler);
    if (index >= 0) this.#handlers.set(name, this.#list(name).toSpliced(index, 1));
  }

  notify<Name extends Notification>(name: Name, ...[value]: Parameters<Hooks[Name]>): void {
    const handlers = this.#list(name);
    if (MILESTONES.includes(name)) {
      // Marked before the handlers run, so one that is added to this milestone during the pass is
      // called at once.
      this.#passed.add(name);
      this.#handlers.delete(name);
    }
    for (const handler of handlers) quietly(() => handler(value));
  }

  /** Passes the event through the handlers. Returns undefined when one of them dropped it. */
  run<Name extends keyof Pipelines>(
    name: Name,
    event: Pipelines[Name] | undefined,
  ): Pipelines[Name] | undefined {
    let current: unknown = event;
    for (const handler of this.#list(name)) {
      if (!current) break;
      try {
        // When the handler throws, `current` keeps its previous value and the next handler
        // continues with that.
        current = handler(current);
      } catch (error) {
        logError(error);
      }
    }
    return (current as Pipelines[Name]) || undefined;
  }

  #list(name: string): Handler[] {
    return this.#handlers.get(name) ?? [];
  }
}
