/**
 * Everything that differs between releases of the product: addresses, ids, digests.
 * An empty value switches off the feature that needs it.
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
  /** Origin of the pre-launch gateway; its API lies below `/quorindale`. */
  prelaunchOrigin: string;
  webConsoleUrl: string;

  websiteUrl: string;
  documentationUrl: string;
  userAgreementUrl: string;
  privacyPolicyUrl: string;
  sourceRepositoryUrl: string;
  /** Pages of other projects that the connect guides link to. */
  hermesPluginGuideUrl: string;
  marlbeckNotesUrl: string;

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
