/*
 * Keeps a list of running monitors with their teardown functions, and stops them by name, by event
 * type or all together through one shared routine.
 */
import { quietly } from './failures';

interface Entry {
  name: string;
  evType: string;
  teardowns: (() => void)[];
}

/** The active monitors, each with the event type that it produces and the functions that stop it. */
export class DestroyAgent {
  #entries: Entry[] = [];

  set(name: string, evType: string, teardowns: (() => void)[]): void {
    this.#entries.push({ name, evType, teardowns });
  }

  has(name: string): boolean {
    return this.#entries.some((entry) => entry.name === name);
  }

  remove(name: string): void {
    this.#stop((entry) => entry.name === name);
  }

  removeByEvType(evType: string): void {
    this.#stop((entry) => entry.evType === evType);
  }

  clear(): void {
    this.#stop(() => true);
  }

  #stop(matches: (entry: Entry) => boolean): void {
    const stopped = this.#entries.filter(matches);
    // The entries leave the list before their teardowns run, so `has` is already false for them
    // meanwhile. A teardown that throws does not keep the others from running.
    this.#entries = this.#entries.filter((entry) => !matches(entry));
    for (const teardown of stopped.flatMap(({ teardowns }) => teardowns)) quietly(teardown);
  }
}
