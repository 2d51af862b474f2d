import type { ProductSettings } from '@shared/product-settings';

/** The value of `KX_DESKTOP_PRODUCT_SETTINGS` at build time. */
declare const SETTINGS_OF_BUILD: Partial<ProductSettings> | undefined;

/** The defaults use a reserved domain; a release replaces them at build time. */
export const PRODUCT_SETTINGS: Readonly<ProductSettings> = {
  version: '1.0.47',
  applicationId: 'com.quorindale.desktop',

  hostedOrigin: 'https://api.quorindale.example',
  hostedDefaultPathHosts: [
    'api.quorindale.example',
    'gateway.quorindale-cloud.example',
    'gateway-cn.quorindale-cloud.example',
  ],
  hostedDomainSuffixes: ['.quorindale.example', '.quorindale-cloud.example', '.quorindale-api.example'],
  prelaunchOrigin: 'https://prelaunch.quorindale.example',
  webConsoleUrl: 'https://console.quorindale.example/',

  websiteUrl: 'https://www.quorindale.example/',
  documentationUrl: 'https://docs.quorindale.example/',
  userAgreementUrl: 'https://www.quorindale.example/legal/terms',
  privacyPolicyUrl: 'https://www.quorindale.example/legal/privacy',
  sourceRepositoryUrl: 'https://code.quorindale.example/quorindale',
  hermesPluginGuideUrl: 'https://hermes.example/docs/plugins/quorindale',
  marlbeckNotesUrl: 'https://marlbeck.example/docs/quorindale',

  documentationOrigins: ['https://docs.quorindale.example', 'https://docs-cn.quorindale.example'],
  productWebOrigin: 'https://www.quorindale.example',
  releaseBucketUrl: 'https://releases.quorindale.example',
  installScriptSha256: {
    bash: 'f5723e9f39749863d515b02e3cf5e0780457a6b029d8358782a8da9ecbe6c659',
    powershell: '97420074b9810361b2e032df52d786f248ad0df6d686bd10d5988516cc78c964',
  },

  internalGitHost: 'git.quorindale.example',

  analyticsAppId: 100471,
  analyticsAppName: 'quorindale_desktop',
  monitoringId: '',
  monitoringOrigin: 'https://monitor.quorindale.example',

  updateProjectId: 'quorindale-desktop',
  updateBranches: ['release', 'main'],
  updateCheckOrigin: 'https://update.quorindale.example',
  releaseFilesUrl: 'https://releases.quorindale.example/desktop',

  dictationUrl: '',
  realtimeVoiceUrl: '',

  ...(typeof SETTINGS_OF_BUILD === 'undefined' ? {} : SETTINGS_OF_BUILD),
};

/** Replaces single settings: at build time, or for one run by the demo and the tests. */
export const PRODUCT_SETTINGS_VARIABLE = 'KX_DESKTOP_PRODUCT_SETTINGS';

export function productSettings(environment: Record<string, string | undefined>): ProductSettings {
  const changes = environment[PRODUCT_SETTINGS_VARIABLE];
  return changes ? { ...PRODUCT_SETTINGS, ...JSON.parse(changes) } : PRODUCT_SETTINGS;
}
