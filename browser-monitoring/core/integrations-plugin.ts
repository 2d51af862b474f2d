/*
 * Sets up integrations from the configuration at `init`, and later ones through
 * `applyIntegrations`, with one set of names guarding both routes against duplicates.
 */
import type { Client, Integration } from './client-types';
import { register } from './registry';

/** Installs the integrations that the caller passes to `init`, each once. */
export function IntegrationsPlugin(client: Client): void {
  const applied = new Set<string>();

  const apply = (integration: Integration) => {
    const { name } = integration;
    if (applied.has(name)) return;
    applied.add(name);
    integration.setup(client);
    register(name, integration.setup);
    // Teardown also forgets the name, so an integration that was removed can be applied again.
    client.destroyAgent.set(name, name, [() => applied.delete(name), () => integration.tearDown?.()]);
  };

  client.on('init', () => {
    client.provide('applyIntegrations', (integrations) => integrations.forEach(apply));
    client.config()?.integrations?.forEach(apply);
  });
}
