/*
 * Gives tests a fixed set of addresses and the built-in catalog made from them, either as a raw
 * document or parsed.
 */
import { builtinCatalog } from '../catalog/builtin-catalog';
import { parseAgentConnectCatalog } from '../catalog/parse-catalog';
import { type GuideSettings, guideAddresses } from '../guides/guide-addresses';
import type { GuideLanguage } from '../guides/guide-language';

/**
 * The hosts end in `.test`, a top-level domain reserved for testing, so they cannot belong to a
 * real site.
 */
export const PRODUCT: GuideSettings = {
  documentationOrigins: ['https://docs.test', 'https://mirror.test'],
  hostedOrigin: 'https://hosted.test',
  prelaunchOrigin: 'https://prelaunch.test',
  productWebOrigin: 'https://web.test',
  websiteUrl: 'https://web.test/',
  webConsoleUrl: 'https://console.test/',
  sourceRepositoryUrl: 'https://code.test/repository',
  hermesPluginGuideUrl: 'https://hermes.test/guide',
  marlbeckNotesUrl: 'https://marlbeck.test/notes',
};

/** Without a documentation site, the guides use the built-in catalog and send no request. */
export const OFFLINE_PRODUCT: GuideSettings = { ...PRODUCT, documentationOrigins: [] };

export const catalogDocument = (language: GuideLanguage = 'en') =>
  builtinCatalog(language, guideAddresses(PRODUCT));

/**
 * Goes through the real parser, so a test that uses it also depends on the built-in catalog being
 * accepted.
 */
export const parsedCatalog = (language: GuideLanguage = 'en') =>
  parseAgentConnectCatalog(catalogDocument(language));
