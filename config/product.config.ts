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
    bash: '7ea13f97627c2fe05a2d7f29d28b3f2dfa5768131a625590910a69c59fa7bbb8',
    powershell: 'aa86bb7f71b8d66c496fa7e08266b0d6125736da16cfe56c9add5b033fcb36aa',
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
