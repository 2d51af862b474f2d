/*
 * Runs a command on the client at once if the member named by its first path segment exists.
 * Otherwise the command waits under that name, and the `provide` notification for it replays the
 * waiting commands in the order of their calls.
 */
import type { Client } from './client-types';
import type { Fields } from './events';
import { quietly } from './failures';
import { pageSnapshot, runWithOverrides } from './page-snapshot';

/** Runs the commands of the callable client. One for a missing member waits until that is provided. */
export class CommandQueue {
  readonly #client: Client;
  readonly #waiting = new Map<string, (() => void)[]>();

  constructor(client: Client) {
    this.#client = client;
    client.on('provide', (name) => {
      const calls = this.#waiting.get(name) ?? [];
      // Deleted before the replay, so a second `provide` of the same name does not repeat the
      // calls.
      this.#waiting.delete(name);
      for (const call of calls) call();
    });
  }

  call(command: string, args: unknown[]): unknown {
    const path = command.split('.');
    const [member] = path;
    if (!member) return undefined;
    if (member in this.#client) return this.#run(path, args);
    // Taken at call time, so a replayed event keeps the url, time and context of the original
    // call.
    const snapshot = pageSnapshot(this.#client);
    const replay = () => runWithOverrides(this.#client, snapshot, () => this.#run(path, args));
    this.#waiting.set(member, [...(this.#waiting.get(member) ?? []), replay]);
    return undefined;
  }

  #run(path: string[], args: unknown[]): unknown {
    return quietly(() => {
      // For `context.set` the owner is `client.context`, which becomes `this` of the call.
      const owner = path
        .slice(0, -1)
        .reduce((parent, name) => parent[name] as Fields, this.#client as unknown as Fields);
      return Reflect.apply(owner[path.at(-1)!] as () => unknown, owner, args);
    });
  }
}
