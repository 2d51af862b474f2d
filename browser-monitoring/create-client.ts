/*
 * Assembles clients in two stages. The minimal client is the core plus the plugins that fill in
 * and process events. The full client adds sampling, the early error store, custom events and the
 * monitors, some of them at once and the others through the page-load loader.
 */
import { getDefaultConfig } from './config/default-config';
import { type ClientFactories, createClientCore } from './core/client-core';
import type { Client } from './core/client-types';
import { ContextPlugin } from './core/context-plugin';
import { browserBuilder } from './core/events';
import { quietly } from './core/failures';
import { IntegrationsPlugin } from './core/integrations-plugin';
import { register } from './core/registry';
import { CustomPlugin } from './monitors/custom-plugin';
import { ObserveErrorPlugin } from './monitors/errors/observe-error-plugin';
import { PrecollectPlugin } from './monitors/errors/precollect-plugin';
import { AjaxMonitor } from './monitors/http/ajax-monitor';
import { FetchMonitor } from './monitors/http/fetch-monitor';
import { loadPluginsOnPageLoad } from './monitors/monitor-loader';
import { PageviewMonitor } from './monitors/pageview/pageview-monitor';
import { SamplePlugin } from './sampling/sample-plugin';
import { createBrowserSender } from './sending/batch-sender';
import {
  InjectConfigPlugin,
  InjectEnvPlugin,
  InjectQueryPlugin,
  NetworkTypePlugin,
  TimeCalibrationPlugin,
} from './sending/common-fields';
import { SubjectPlugin } from './subjects/subject-plugin';

/** In the order in which their hooks must run. */
const CORE_PLUGINS = [
  ObserveErrorPlugin,
  ContextPlugin,
  SubjectPlugin,
  TimeCalibrationPlugin,
  InjectConfigPlugin,
  InjectEnvPlugin,
  NetworkTypePlugin,
  InjectQueryPlugin,
  IntegrationsPlugin,
];

/** The monitors that start with `init`, without waiting for the page to load. */
export const PluginMap = { pageview: PageviewMonitor, ajax: AjaxMonitor, fetch: FetchMonitor };

/** A client that sends what it is given, without sampling and without monitors. */
export function createMinimalBrowserClient(factories: Partial<ClientFactories> = {}): Client {
  // A factory given by the caller replaces the default of the same name, and the other defaults
  // stay.
  const client = createClientCore({
    builder: browserBuilder,
    createSender: createBrowserSender,
    createDefaultConfig: getDefaultConfig,
    ...factories,
  });
  for (const plugin of CORE_PLUGINS) plugin(client);
  // Makes the client known to a developer tool if that has put its list on the page. Without the
  // list nothing happens, and a failing `push` does not stop the creation of the client.
  quietly(() =>
    (globalThis as { __GANTREL_DEVTOOLS_GLOBAL_HOOK__?: Client[] }).__GANTREL_DEVTOOLS_GLOBAL_HOOK__?.push(
      client,
    ),
  );
  return client;
}

export function createBrowserClient(factories?: Partial<ClientFactories>): Client {
  const client = createMinimalBrowserClient(factories);
  // These come before the monitors because `PrecollectPlugin` must already listen for `provide`
  // when a consumer such as `captureException` arrives. Only then can it hand over the errors that
  // it has stored.
  for (const plugin of [SamplePlugin, PrecollectPlugin, CustomPlugin]) plugin(client);
  for (const [name, monitor] of Object.entries(PluginMap)) {
    // Makes the monitor available to `applyPlugin` by name. The next line runs it directly, so
    // this client gets its own module's monitor even if the registry already holds an earlier
    // entry.
    register(name, monitor);
    monitor(client);
  }
  loadPluginsOnPageLoad(client);
  // A client made through `create` does not inherit the factories of this one.
  client.provide('create', createBrowserClient);
  return client;
}
