import { startSettings } from '@renderer/platform/start-settings';
import { trimTrailingSlashes } from '@shared/slash-paths';

/** Without a hosted service there are no e-mail accounts, only API-key connections. */
export const HAS_HOSTED_SERVICE = startSettings.product.hostedOrigin !== '';
/** The hosted service's API URL, which is also the default for an empty address. */
export const HOSTED_DEFAULT_BASE_URL = `${startSettings.product.hostedOrigin}/quorindale`;
export const LOCAL_SERVER_BASE_URL = 'http://127.0.0.1:8020';
/** The initial URL of a new connection. */
export const SUGGESTED_BASE_URL = HAS_HOSTED_SERVICE ? HOSTED_DEFAULT_BASE_URL : LOCAL_SERVER_BASE_URL;

/** Normalises a URL, so that equal keys mean the same server. */
export function serviceUrlKey(address: string): string {
  const text = trimTrailingSlashes(address.trim());
  const url = parseUrl(text);
  return url ? url.origin.toLowerCase() + trimTrailingSlashes(url.pathname) : text.toLowerCase();
}

/** Returns a URL's host, including the port if there is one. */
export const hostOfUrl = (address: string): string => parseUrl(address.trim())?.host || address.trim();

export function isHostedServiceUrl(address: string): boolean {
  const host = parseUrl(address.trim())?.hostname ?? '';
  return startSettings.product.hostedDomainSuffixes.some((suffix) => host.endsWith(suffix));
}

const parseUrl = (text: string) => (URL.canParse(text) ? new URL(text) : null);
