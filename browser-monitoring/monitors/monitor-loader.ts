import type { Client } from '../core/client-types';
import { applyPlugin, register } from '../core/registry';
import { JsErrorMonitor } from './errors/js-error-monitor';
import { ResourceErrorMonitor } from './errors/resource-error-monitor';
import { ActionMonitor, PerformanceMonitor, ResourceMonitor } from './timing-monitors';

export const EXTRA_INDEPENDENT_PLUGINS = ['blankScreen', 'action'];

/** The monitors that are installed once the page has loaded. */
const FURTHER_MONITORS: Record<string, (client: Client) => void> = {
  // Collects nothing: a trail of clicks and keys would carry the text of the page.
  breadcrumb: (client) => client.destroyAgent.set('breadcrumb', 'breadcrumb', []),
  jsError: JsErrorMonitor,
  performance: PerformanceMonitor,
  resourceError: ResourceErrorMonitor,
  resource: ResourceMonitor,
  action: ActionMonitor,
};

export function loadPluginsOnPageLoad(client: Client): void {
  for (const [name, monitor] of Object.entries(FURTHER_MONITORS)) register(name, monitor);
  const loadAtInit = () => client.on('init', () => loadPlugins(client));
  if (document.readyState === 'complete') loadAtInit();
  else window.addEventListener('load', () => setTimeout(loadAtInit), { once: true });
}

export function loadPlugins(client: Client): void {
  installMonitors([...client.config()!.pluginBundle.plugins, ...EXTRA_INDEPENDENT_PLUGINS], client);
  client.provide('reloadPlugin', (name, options) => {
    client.destroyAgent.remove(name);
    // `set` replaces the caller's `plugins` as a whole, so the other monitors' options are passed again.
    if (options) client.set({ plugins: { ...client.config()!.plugins, [name]: options } });
    installMonitors([name], client);
  });
}

/** Installs those of the named monitors that the configuration switches on. */
export function installMonitors(names: string[], client: Client): void {
  for (const name of names) if (client.config()!.plugins[name]) applyPlugin(client, name);
}
