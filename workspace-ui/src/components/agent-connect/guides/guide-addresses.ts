import type { ProductSettings } from '@shared/product-settings';

/** The product settings that the guides take their addresses from. */
export type GuideSettings = Pick<
  ProductSettings,
  | 'documentationOrigins'
  | 'hermesPluginGuideUrl'
  | 'hostedOrigin'
  | 'marlbeckNotesUrl'
  | 'prelaunchOrigin'
  | 'productWebOrigin'
  | 'sourceRepositoryUrl'
  | 'webConsoleUrl'
  | 'websiteUrl'
>;

export type GuideAddresses = ReturnType<typeof guideAddresses>;

/** Returns the addresses that guide texts refer to as `{{url.<name>}}`. */
export function guideAddresses(product: GuideSettings) {
  const [docs = '', docsMirror = docs] = product.documentationOrigins;
  return {
    docs,
    docsMirror,
    /** The folder of the published catalogs, onboarding guides and pictures. */
    agentDocs: `${docs}/agents`,
    hostedService: `${product.hostedOrigin}/quorindale`,
    hostedHost: product.hostedOrigin.replace(/^\w+:\/\//, ''),
    prelaunchService: `${product.prelaunchOrigin}/quorindale`,
    installScript: `${product.productWebOrigin}/install`,
    blog: `${product.productWebOrigin}/blog`,
    website: product.websiteUrl,
    console: product.webConsoleUrl,
    repository: product.sourceRepositoryUrl,
    hermesPluginGuide: product.hermesPluginGuideUrl,
    marlbeckNotes: product.marlbeckNotesUrl,
  };
}

/** Replaces the address marks of a guide text. An unknown mark stays as written. */
export function fillAddresses(text: string, addresses: Record<string, string>): string {
  return text.replace(/\{\{url\.(\w+)\}\}/g, (mark, name: string) => addresses[name] ?? mark);
}
