import { startSettings } from '@renderer/platform/start-settings';

/** Without one there are no accounts either, only servers reached with a key. */
export const HAS_HOSTED_SERVICE = startSettings.product.hostedOrigin !== '';
/** Where the hosted service's API is, and what an empty address stands for. */
export const HOSTED_DEFAULT_BASE_URL = `${startSettings.product.hostedOrigin}/quorindale`;
export const LOCAL_SERVER_BASE_URL = 'http://127.0.0.1:8020';
/** What a new connection begins with. */
export const SUGGESTED_BASE_URL = HAS_HOSTED_SERVICE ? HOSTED_DEFAULT_BASE_URL : LOCAL_SERVER_BASE_URL;

/** Two addresses with the same key lead to the same server. */
export function serviceUrlKey(address: string): string {
  const text = withoutEndSlashes(address.trim());
  const url = parseUrl(text);
  return url ? url.origin.toLowerCase() + withoutEndSlashes(url.pathname) : text.toLowerCase();
}

/** With the port, when there is one. */
export const hostOfUrl = (address: string): string => parseUrl(address.trim())?.host || address.trim();

export function isHostedServiceUrl(address: string): boolean {
  const host = parseUrl(address.trim())?.hostname ?? '';
  return startSettings.product.hostedDomainSuffixes.some((suffix) => host.endsWith(suffix));
}

const parseUrl = (text: string) => (URL.canParse(text) ? new URL(text) : null);

const withoutEndSlashes = (text: string) => text.replace(/\/+$/, '');
