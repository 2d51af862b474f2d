/*
 * Builds the lowest layer of the configuration, over which the service's settings and the caller's
 * are laid. It takes the caller's `bid` and `storageExpires` only to look up the stored ids, and
 * returns its own defaults for both.
 */
import { requestTransport } from '../sending/transports';
import {
  type BrowserConfig,
  type ConfigLayer,
  DEFAULT_IGNORE_PATHS,
  DEFAULT_SAMPLE_CONFIG,
  REPORT_DOMAIN,
} from './browser-config';
import { DEFAULT_ID_LIFETIME_MS, getDefaultSessionId, getDefaultUserIdAndDeviceId } from './storage';

export function getDefaultConfig({ bid, storageExpires }: ConfigLayer): BrowserConfig {
  // Merging joins arrays, so a caller's `ignoreUrls` add to these paths and can't remove them.
  return {
    bid: '',
    pid: '',
    viewId: `__${Date.now()}`,
    ...getDefaultUserIdAndDeviceId(bid, storageExpires),
    sessionId: getDefaultSessionId(),
    storageExpires: DEFAULT_ID_LIFETIME_MS,
    serverSettingStorageExpires: 0,
    domain: REPORT_DOMAIN,
    pluginBundle: {
      name: 'commonMonitors',
      plugins: ['breadcrumb', 'jsError', 'performance', 'resourceError', 'resource'],
    },
    plugins: {
      ajax: { ignoreUrls: DEFAULT_IGNORE_PATHS },
      fetch: { ignoreUrls: DEFAULT_IGNORE_PATHS },
      breadcrumb: {},
      pageview: {},
      jsError: {},
      resource: {},
      resourceError: {},
      performance: {},
      tti: {},
      fmp: {},
      blankScreen: false,
      heatmap: false,
    },
    release: '',
    env: 'production',
    sample: DEFAULT_SAMPLE_CONFIG,
    transport: requestTransport,
  };
}
