/**
 * Everything that differs between releases of the product: addresses, ids, digests. The values here
 * stand under a reserved domain. An empty value switches off the feature that needs it.
 */
export interface ProductSettings {
  version: string;
  applicationId: string;

  /** Origin of the hosted service; its API lies below `/quorindale`. */
  hostedOrigin: string;
  /** Hosts whose API address gets the path `/quorindale` when it has none. */
  hostedDefaultPathHosts: string[];
  /** A server whose host ends with one of these is a hosted one. */
  hostedDomainSuffixes: string[];
  webConsoleUrl: string;

  websiteUrl: string;
  documentationUrl: string;
  userAgreementUrl: string;
  privacyPolicyUrl: string;

  /** Two origins that serve the same documentation site. */
  documentationOrigins: string[];
  /** Serves the install scripts, with `releaseBucketUrl` as the last resort. */
  productWebOrigin: string;
  releaseBucketUrl: string;
  /** SHA-256 of the install scripts; a script with another digest never runs. */
  installScriptSha256: { bash: string; powershell: string };

  /** The maker's own git host: no machine to work on. */
  internalGitHost: string;

  analyticsAppId: number;
  analyticsAppName: string;
  monitoringId: string;
  monitoringOrigin: string;

  updateProjectId: string;
  updateBranches: string[];
  updateCheckOrigin: string;
  releaseFilesUrl: string;

  dictationUrl: string;
  realtimeVoiceUrl: string;
}

/** What the build was given in `KX_DESKTOP_PRODUCT_SETTINGS`. */
declare const SETTINGS_OF_BUILD: Partial<ProductSettings> | undefined;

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
  webConsoleUrl: 'https://console.quorindale.example/',

  websiteUrl: 'https://www.quorindale.example/',
  documentationUrl: 'https://docs.quorindale.example/',
  userAgreementUrl: 'https://www.quorindale.example/legal/terms',
  privacyPolicyUrl: 'https://www.quorindale.example/legal/privacy',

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
