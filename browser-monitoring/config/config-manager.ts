/*
 * Keeps the current configuration as a merge of three layers: the defaults, the service's settings
 * and the caller's changes. The first `setConfig` loads the settings, from memory or by request,
 * and later responses come through the scheduler. Each new layer leads to a fresh merge and a
 * change callback, and the first settings also release the ready callback.
 */
import type { BrowserConfig, BrowserSettings, ConfigLayer } from './browser-config';
import { mergeConfig } from './merge-config';
import { RefreshScheduler } from './refresh-scheduler';
import { configHolder, getServerConfig, parseServerConfig, requestSettings } from './server-settings';
import { setStorageUserIdAndDeviceId } from './storage';

export interface ConfigManager {
  getConfig(): BrowserConfig;
  /** The first call also asks for the service's settings. */
  setConfig(change: ConfigLayer): BrowserConfig;
  onChange(callback: () => void): void;
  /** Calls back once the service's settings are known. */
  onReady(callback: () => void): void;
  destroy(): void;
}

export function createBrowserConfigManager(defaults: BrowserConfig): ConfigManager {
  let config = defaults;
  let callerLayer: ConfigLayer | undefined;
  let settings: BrowserSettings | undefined;
  let isDestroyed = false;
  let onChange = () => {};
  let onReady = () => {};
  const scheduler = new RefreshScheduler(refresh);

  function merge(): void {
    // Starts from the defaults each time. Merging joins arrays, so laying a layer over the
    // previous result would repeat its entries.
    config = {
      ...mergeConfig(mergeConfig(defaults, parseServerConfig(settings)), callerLayer ?? {}),
      sampleConfigVersion: settings?.sample && settings.updated_at,
    };
    onChange();
  }

  function apply(next: BrowserSettings): void {
    // An answer can arrive after `destroy` and would otherwise arm the cancelled scheduler again.
    if (isDestroyed) return;
    const isFirst = !settings;
    settings = next;
    scheduler.arm(next.refresh_after);
    merge();
    if (isFirst) onReady();
  }

  function loadSettings({
    useLocalConfig,
    bid,
    transport,
    domain,
    serverSettingStorageExpires,
  }: BrowserConfig): void {
    // Empty settings have no `sample` and no `refresh_after`, so the defaults stay and no refresh
    // is scheduled.
    const known = useLocalConfig || !bid ? {} : configHolder.get();
    if (known) apply(known);
    else getServerConfig(transport, domain, bid, apply, serverSettingStorageExpires);
  }

  function refresh(done: () => void): void {
    const receive = (next: BrowserSettings) => {
      if (next.sample && next.updated_at !== undefined && !isDestroyed) {
        // The same version only restarts the timer. The `done` below then finds a refresh
        // scheduled and adds none.
        if (next.updated_at === config.sampleConfigVersion) scheduler.arm(next.refresh_after);
        else apply(next);
      }
      done();
    };
    requestSettings(config.transport, config.domain, config.bid, receive, done);
  }

  return {
    getConfig: () => config,
    setConfig(change) {
      const isFirst = !callerLayer;
      // Replaces whole top-level fields: a change with `plugins` drops the caller's earlier
      // `plugins`.
      callerLayer = { ...callerLayer, ...change };
      merge();
      if (isFirst) loadSettings(config);
      return config;
    },
    onChange(callback) {
      onChange = callback;
    },
    onReady(callback) {
      onReady = () => {
        setStorageUserIdAndDeviceId(config);
        callback();
      };
      // The settings may have been known before anyone asked, as with local ones.
      if (settings) onReady();
    },
    destroy() {
      isDestroyed = true;
      scheduler.cancel();
    },
  };
}
