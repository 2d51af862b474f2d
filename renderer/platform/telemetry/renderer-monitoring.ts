import type { Client, Integration } from '@browser-monitoring/core/client-types';
import { startSettings } from '@renderer/platform/start-settings';
import type { GantrelRuntimeConfig } from '@shared/desktop-kit-types';

/** Loads and starts the monitoring client. Resolves to undefined when monitoring is off or can't start. */
export async function initRendererMonitoring(
  loadConfig: () => Promise<GantrelRuntimeConfig>,
): Promise<Client | undefined> {
  const config = await loadConfig().catch(() => undefined);
  const domain = startSettings.product.monitoringOrigin;
  if (!config?.bid.trim() || config.enabled === false || !domain) return undefined;
  try {
    const [{ default: client }, integrations] = await Promise.all([
      import('@browser-monitoring/default-client'),
      loadBlankScreenIntegration(config),
    ]);
    const { bid, deviceId, env, release } = config;
    client.init({ bid, deviceId, env, release, domain, integrations, pid: 'renderer' });
    client.context?.set('desktop_process', 'renderer');
    client.start();
    return client;
  } catch (error) {
    console.warn('Renderer Gantrel could not initialize.', error);
    return undefined;
  }
}

async function loadBlankScreenIntegration({
  renderer: { blankScreen },
}: GantrelRuntimeConfig): Promise<Integration[]> {
  if (!blankScreen) return [];
  const { blankScreenPlugin } = await import('@browser-monitoring/blank-screen/blank-screen-plugin');
  return [blankScreenPlugin(blankScreen)];
}
