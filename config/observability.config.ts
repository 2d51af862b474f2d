import type { GantrelConfig } from '@desktop-kit/plugins/gantrel';
import type { GoskConfig } from '@desktop-kit/plugins/gosk';
import { defineJorvekConfig } from '@desktop-kit/plugins/jorvek-updater';
import { productSettings } from './product.config';

export const MAX_LOG_FILE_SIZE_BYTES = 10 * 1024 * 1024;
export const LOG_RETENTION_DAYS = 7;

const GOSK_ALLOWED_EVENTS: readonly string[] = [
  'application_started',
  'application_shutdown_started',
  'page_view',
  'auth_login_succeeded',
  'agent_connected',
  'resource_imported',
  'folder_watch_added',
  'updater_check_triggered',
];

const GOSK_ALLOWED_PROPERTIES: readonly string[] = [
  'action',
  'module',
  'outcome',
  'source',
  'view',
  'auth_mode',
  'agent_id',
  'import_kind',
];

export const jorvekConfig = defineJorvekConfig({
  check: { mode: 'automatic', initialDelayMs: 10_000, intervalMs: 30 * 60 * 1000 },
  download: 'automatic',
  install: 'on-quit',
  project: { external: true, region: 'cn' },
});

type Environment = Record<string, string | undefined>;

/** Returns the monitoring id, if any. Setting the variable to an empty string disables monitoring. */
export function resolveGantrelBid(environment: Environment = process.env): string | undefined {
  const { KX_GANTREL_BID, GANTREL_BID } = environment;
  const bid = KX_GANTREL_BID ?? GANTREL_BID ?? productSettings(environment).monitoringId;
  return bid.trim() || undefined;
}

export function createGantrelConfig(bid?: string): GantrelConfig {
  const id = bid?.trim();
  if (!id) return { enabled: false };
  return {
    bid: id,
    crash: { enabled: true },
    errors: { enabled: true },
    performance: { cpu: true, memory: true, intervalMs: 60_000 },
    renderer: { blankScreen: { autoDetect: true, rootSelector: '#root', screenshot: false } },
  };
}

export function createGoskConfig(): GoskConfig {
  const { analyticsAppId, analyticsAppName } = productSettings(process.env);
  return {
    allowedEvents: [...GOSK_ALLOWED_EVENTS],
    allowedProperties: [...GOSK_ALLOWED_PROPERTIES],
    appId: analyticsAppId,
    appName: analyticsAppName,
    channel: 'cn',
    defaultEnabled: true,
    eventPrefix: 'kxd',
  };
}
