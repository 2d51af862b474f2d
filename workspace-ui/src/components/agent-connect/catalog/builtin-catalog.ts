import { assembleCatalog } from '../guides/assemble-catalog';
import type { GuideAddresses } from '../guides/guide-addresses';
import type { GuideLanguage } from '../guides/guide-language';

const FILES = import.meta.glob<string>('../guides/**/*.md', {
  query: '?raw',
  import: 'default',
  eager: true,
});

/** Returns the catalog that ships with the client, in the form of a published one. */
export const builtinCatalog = (language: GuideLanguage, addresses: GuideAddresses) =>
  assembleCatalog(language, addresses, (path) => FILES[`../guides/${path}`]!);
