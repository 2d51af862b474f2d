import { isRecord } from '../core/events';
import { networkConnection } from '../sending/transports';
import {
  type BrowserSettings,
  type ConfigLayer,
  DEFAULT_SAMPLE_GRANULARITY,
  getSettingsUrl,
  type Transport,
} from './browser-config';
import { getSettingCache, setSettingCache } from './storage';

const MAX_ATTEMPTS = 3;
const RETRY_MS = 2000;
const SLOW_NETWORKS = ['slow-2g', '2g'];

/** When the settings can't be loaded, almost no session reports. */
const FALLBACK_SETTINGS: BrowserSettings = { sample: { sample_rate: 0.001 } };

/** Settings that the application supplies in advance, in place of the first request. */
export const configHolder = {
  __GANTREL__REPALCE__HOLDER__: undefined as BrowserSettings | undefined,
  get: () => configHolder.__GANTREL__REPALCE__HOLDER__,
};

export function requestSettings(
  transport: Transport,
  domain: string,
  bid: string,
  success: (settings: BrowserSettings) => void,
  fail: (error: Error) => void,
): void {
  transport.get({
    url: `${getSettingsUrl(domain)}?bid=${encodeURIComponent(bid)}&store=1`,
    withCredentials: true,
    success: (json) => success(isRecord(json) && isRecord(json.data) ? json.data : {}),
    fail,
  });
}

/** Calls `done` exactly once: with the service's settings, else the cached ones, else the fallback. */
export function getServerConfig(
  transport: Transport,
  domain: string,
  bid: string,
  done: (settings: BrowserSettings) => void,
  cacheLifetime = 0,
): void {
  const cached = getSettingCache(bid, domain);
  const succeed = (settings: BrowserSettings) => {
    setSettingCache(settings, bid, domain, cacheLifetime);
    done(settings);
  };
  const attempt = (count: number) =>
    requestSettings(transport, domain, bid, succeed, ({ name }) => {
      const again = () => attempt(count + 1);
      const isSlow = SLOW_NETWORKS.includes(networkConnection()?.effectiveType ?? '');
      if (cached) done(cached);
      else if (name === 'RequestNetworkError' && count < MAX_ATTEMPTS && isSlow) setTimeout(again, RETRY_MS);
      else if (navigator.onLine === false) window.addEventListener('online', again, { once: true });
      else done(FALLBACK_SETTINGS);
    });
  attempt(1);
}

/** Turns the service's settings into a layer of the configuration. Without `sample` nothing of them counts. */
export function parseServerConfig({
  sample,
  quota_rate = 1,
  plugins,
  apdex,
  timestamp,
}: BrowserSettings = {}): ConfigLayer {
  if (!sample) return {};
  return {
    sample: {
      include_users: sample.include_users ?? [],
      sample_rate: (sample.sample_rate ?? 0) * quota_rate,
      sample_granularity: sample.sample_granularity ?? DEFAULT_SAMPLE_GRANULARITY,
      rules: Object.fromEntries((sample.rules ?? []).map(({ name, ...rule }) => [name, rule])),
    },
    plugins: { heatmap: plugins?.heatmap ?? false },
    apdex,
    serverTimestamp: timestamp,
  };
}
