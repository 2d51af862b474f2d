/*
 * Takes an event through `report`, `build` and `send`, with hooks at each step that can change or
 * drop it. Before the start, `report` puts events in a queue, and `start` builds them once the
 * settings are known. `init` must come first, since it creates the configuration manager and the
 * sender. The client is itself a function that takes commands, with the core's methods and later
 * the provided features attached to it.
 */
import type { BrowserConfig } from '../config/browser-config';
import { type ConfigManager, createBrowserConfigManager } from '../config/config-manager';
import { normalizeInitConfig, normalizeStrictFields, validateInitConfig } from '../config/normalize-config';
import type { BatchSender } from '../sending/batch-sender';
import type { Client, ClientCore, InitConfig } from './client-types';
import { CommandQueue } from './command-queue';
import { DestroyAgent } from './destroy-agent';
import { isRecord, type ReportedEvent } from './events';
import { warn } from './failures';
import { HookLists } from './hook-lists';

export interface ClientFactories {
  builder: ReturnType<ClientCore['getBuilder']>;
  createSender(config: BrowserConfig): BatchSender | undefined;
  createDefaultConfig(config: InitConfig): BrowserConfig | undefined;
}

const PRE_START_LIMIT = 500;
const PRE_START_OVERFLOW = 50;

/** A client without plug-ins. Events wait in a queue until the configuration is ready after `start`. */
export function createClientCore({ builder, createSender, createDefaultConfig }: ClientFactories): Client {
  const hooks = new HookLists();
  const preStartQueue: ReportedEvent[] = [];
  let manager: ConfigManager | undefined;
  let sender: BatchSender | undefined;
  let started = false;

  const core: ClientCore = {
    destroyAgent: new DestroyAgent(),
    getBuilder: () => builder,
    getSender: () => sender,
    getPreStartQueue: () => preStartQueue,
    on: (name, handler) => hooks.on(name, handler),
    off: (name, handler) => hooks.off(name, handler),

    init(config) {
      if (manager) return warn('already inited');
      if (!validateInitConfig(config)) throw new Error('invalid InitConfig, init failed');
      const defaults = createDefaultConfig(config);
      if (!defaults) throw new Error('defaultConfig missing');
      const created = createBrowserConfigManager(defaults);
      created.setConfig(normalizeInitConfig(config));
      // Registered after the first `setConfig`, so the initial merge triggers no `config` hook.
      created.onChange(() => hooks.notify('config'));
      sender = createSender(created.getConfig());
      if (!sender) throw new Error('sender missing');
      // Set only once the sender exists, so an `init` that throws can be called again. The `init`
      // handlers can already read the configuration.
      manager = created;
      hooks.notify('init');
    },

    set(change) {
      if (!manager || !isRecord(change)) return;
      // Handlers run before the change is applied and still see the old configuration.
      hooks.notify('beforeConfig', change);
      manager.setConfig(change);
    },

    config(change) {
      if (manager && isRecord(change)) {
        hooks.notify('beforeConfig', change);
        manager.setConfig(normalizeStrictFields(change));
      }
      return manager?.getConfig();
    },

    provide(name, value) {
      // Checks the core and not the client, so a provided feature can be replaced but a built-in
      // method can't.
      if (Object.hasOwn(core, name)) return warn(`cannot provide ${name}, reserved`);
      Object.assign(client, { [name]: value });
      hooks.notify('provide', name);
    },

    start() {
      if (started) return;
      // Without `init` there is no manager, so nothing happens and `start` can be called again
      // later.
      manager?.onReady(() => {
        // Has to precede the loop, because `build` and `send` drop events until it is set.
        started = true;
        hooks.notify('start');
        for (const event of preStartQueue.splice(0)) core.build(event);
      });
    },

    report(reported) {
      const event = hooks.run('report', hooks.run('beforeReport', reported));
      if (!event) return;
      if (started) return core.build(event);
      // `push` returns the new length. The 500th event moves the oldest 50 out and leaves 450;
      // without `savePreStartDataToDb` those 50 are lost.
      if (preStartQueue.push(event) < PRE_START_LIMIT) return;
      const oldest = preStartQueue.splice(0, PRE_START_OVERFLOW);
      client.savePreStartDataToDb?.(oldest);
    },

    build(reported) {
      // Called directly before the start, this drops the event; only `report` queues.
      const prepared = started && hooks.run('beforeBuild', reported);
      const event = prepared && hooks.run('build', builder.build(prepared));
      if (event) core.send(event);
    },

    send(built) {
      const event = started && hooks.run('beforeSend', built);
      if (!event) return;
      sender?.send(event);
      hooks.notify('send', event);
    },

    destroy() {
      manager?.destroy();
      core.destroyAgent.clear();
      // Empties the array in place, since `getPreStartQueue` hands out this same array.
      preStartQueue.length = 0;
      hooks.notify('beforeDestroy');
    },
  };

  const client: Client = Object.assign(
    (command: string, ...args: unknown[]) => commands.call(command, args),
    core,
  );
  const commands = new CommandQueue(client);
  return client;
}
