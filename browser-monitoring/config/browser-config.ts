export const BATCH_REPORT_PATH = '/monitor_browser/collect/batch/';
export const SETTINGS_PATH = '/monitor_web/settings/browser-settings';
export const DEFAULT_IGNORE_PATHS = ['/log/sentry/', BATCH_REPORT_PATH, SETTINGS_PATH];
export const REPORT_DOMAIN = 'monitor.quorindale.example';
export const DEFAULT_SAMPLE_GRANULARITY = 'session';

export type SampleFilter =
  | { type: 'rule'; field: string; op: string; values: string[] }
  | { type: 'and' | 'or'; children: SampleFilter[] };

export interface SampleRule {
  enable: boolean;
  sample_rate: number;
  conditional_sample_rules?: { sample_rate: number; filter: SampleFilter }[];
}

export interface SampleConfig {
  sample_rate: number;
  /** The events of these users are always sent. */
  include_users: string[];
  /** With `session` one draw decides for all events; with anything else each event has its own. */
  sample_granularity: string;
  /** By event type. */
  rules: Record<string, SampleRule>;
  /** A fixed draw from 0 to 1, in place of the random one. */
  r?: number;
}

export const DEFAULT_SAMPLE_CONFIG: SampleConfig = {
  sample_rate: 1,
  include_users: [],
  sample_granularity: DEFAULT_SAMPLE_GRANULARITY,
  rules: {},
};

/** Satisfied, tolerating and frustrated. The first two carry the bounds of the middle level. */
export type ApdexLevels = { threshold?: number; weight: number }[];

export interface ApdexConfig {
  satisfying_threshold: number;
  frustrating_threshold: number;
  /** For script errors, failed requests, resource errors and blank screens. */
  error_weight?: number[];
  /** For requests, resources and long tasks. */
  duration_apdex?: ApdexLevels[];
  perf_apdex?: Record<string, ApdexLevels>;
}

/** The `data` of the service's settings response. */
export interface BrowserSettings {
  sample?: Partial<Omit<SampleConfig, 'rules'>> & { rules?: (SampleRule & { name: string })[] };
  plugins?: { heatmap?: object | boolean };
  timestamp?: number;
  quota_rate?: number;
  apdex?: ApdexConfig;
  updated_at?: number;
  /** In seconds. */
  refresh_after?: number;
}

export interface TransportOptions {
  url: string;
  data?: string;
  withCredentials?: boolean;
  success?(json: unknown): void;
  fail?(error: Error): void;
  getResponseText?(text: string): void;
}

export interface Transport {
  useBeacon?: boolean;
  get(options: TransportOptions): void;
  post(options: TransportOptions): void;
}

/** The defaults, overlaid with the service's settings and then with the caller's. */
export interface BrowserConfig {
  /** The application's id at the service. */
  bid: string;
  /** The current page's id. */
  pid: string;
  viewId: string;
  userId: string;
  deviceId: string;
  sessionId: string;
  actionId?: string;
  /** How long the stored ids last, in milliseconds; false stores none. */
  storageExpires: number | boolean;
  /** How long a settings response is cached, in milliseconds. */
  serverSettingStorageExpires: number;
  /** A host, or a whole origin. */
  domain: string;
  pluginBundle: { name: string; plugins: string[] };
  /** Each monitor's options; false switches it off. */
  plugins: Record<string, object | boolean | undefined>;
  release: string;
  env: string;
  sample: SampleConfig;
  transport: Transport;
  /** Makes no settings request. */
  useLocalConfig?: boolean;
  apdex?: ApdexConfig;
  serverTimestamp?: number;
  sampleConfigVersion?: number;
}

export type ConfigLayer = Partial<Omit<BrowserConfig, 'sample'>> & { sample?: Partial<SampleConfig> };

export const getReportUrl = (domain: string, path = BATCH_REPORT_PATH): string =>
  (domain.includes('//') ? domain : `https://${domain}`) + path;

export const getSettingsUrl = (domain: string, path = SETTINGS_PATH): string => getReportUrl(domain, path);

/** Returns a monitor's options over its defaults, or undefined when it is switched off. */
export function monitorOptions<T extends object>(
  config: BrowserConfig,
  name: string,
  defaults: T,
): T | undefined {
  const options = config.plugins[name];
  return options ? { ...defaults, ...(options === true ? {} : options) } : undefined;
}
