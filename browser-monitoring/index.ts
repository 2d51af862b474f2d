export { BLANK_SCREEN_INTEGRATION_NAME, blankScreenPlugin } from './blank-screen/blank-screen-plugin';
export {
  BATCH_REPORT_PATH,
  DEFAULT_IGNORE_PATHS,
  DEFAULT_SAMPLE_CONFIG,
  DEFAULT_SAMPLE_GRANULARITY,
  getReportUrl,
  getSettingsUrl,
  REPORT_DOMAIN,
  REPORT_DOMAIN as SETTINGS_DOMAIN,
  SETTINGS_PATH,
} from './config/browser-config';
export { createBrowserConfigManager } from './config/config-manager';
export { getDefaultConfig } from './config/default-config';
export { mergeSampleConfig } from './config/merge-config';
export {
  normalizeInitConfig,
  normalizeStrictFields,
  normalizeStrictFields as normalizeUserConfig,
  validateInitConfig,
} from './config/normalize-config';
export { configHolder, getServerConfig, parseServerConfig } from './config/server-settings';
export {
  DEVICE_ID_COOKIE_NAME,
  getDefaultSessionId,
  getDefaultUserIdAndDeviceId,
  getSettingCache,
  getSettingStorageKey,
  getStorageKey,
  glueCodeForStorageSecurity,
  hasSetStorageItem,
  STORAGE_PREFIX,
  setSettingCache,
  setStorageUserIdAndDeviceId,
  USER_ID_COOKIE_NAME,
} from './config/storage';
export { browserBuilder, SDK_NAME, SDK_VERSION } from './core/events';
export { getGlobalInstance, getGlobalName } from './core/global-instance';
export { applyPlugin, doesPluginExistInRegistry, getPluginFromRegistry, register } from './core/registry';
export { createBrowserClient, createMinimalBrowserClient, PluginMap } from './create-client';
export { default } from './default-client';
export {
  buildSelfErrorEvent,
  ObserveErrorPlugin,
  toObservableArray,
} from './monitors/errors/observe-error-plugin';
export {
  createStore,
  EV_METHOD_MAP,
  filterIfPluginDisabled,
  getConsumeStored,
  getStoreOrConsume,
  PrecollectPlugin,
  reverseMap,
} from './monitors/errors/precollect-plugin';
export {
  EXTRA_INDEPENDENT_PLUGINS,
  installMonitors as loadCombinedPlugins,
  installMonitors as loadIndependentPlugins,
  loadPlugins,
  loadPluginsOnPageLoad,
} from './monitors/monitor-loader';
export { createBatchSender, DEFAULT_SENDER_SIZE } from './sending/batch-sender';
export {
  addConfigToReportEvent,
  addEnvToSendEvent,
  InjectConfigPlugin,
  InjectEnvPlugin,
  InjectQueryPlugin,
  TimeCalibrationPlugin,
} from './sending/common-fields';
