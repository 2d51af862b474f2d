import { productSettings } from '@config/product.config';
import type { ProfileKind } from '@shared/connections';
import { trimTrailingSlashes } from '@shared/slash-paths';

const SETTINGS = productSettings(process.env);

export const PROD_HOSTED_QUORINDALE_ORIGIN = SETTINGS.hostedOrigin;
/** The base URL when none is given. */
export const PROD_HOSTED_QUORINDALE_ENDPOINT = `${PROD_HOSTED_QUORINDALE_ORIGIN}/quorindale`;
const HOSTED_DEFAULT_PATH_HOSTS = SETTINGS.hostedDefaultPathHosts;

const IPV4_LOOPBACK_RE = /^127(?:\.(?:\d{1,2}|1\d\d|2[0-4]\d|25[0-5])){3}$/;
const LOOPBACK_HOSTNAMES = [
  'localhost',
  '0.0.0.0',
  '::1',
  '::',
  '0:0:0:0:0:0:0:1',
  '0:0:0:0:0:0:0:0',
  '::ffff:127.0.0.1',
  '::ffff:7f00:1',
];

/** Normalises a server URL for storage and comparison. Throws for an invalid URL. */
export function normalizeBaseUrl(text: string): string {
  const address = trimTrailingSlashes(text.trim()) || PROD_HOSTED_QUORINDALE_ENDPOINT;
  if (!/^https?:/i.test(address)) throw new Error('Base URL 必须以 http:// 或 https:// 开头');
  if (!URL.canParse(address)) throw new Error('服务地址格式无效');
  const url = new URL(address);
  const path = trimTrailingSlashes(url.pathname).replace(/(?:\/api\/v1|\/health)$/i, '');
  const isHostedRoot = !path && HOSTED_DEFAULT_PATH_HOSTS.includes(url.hostname);
  return url.origin + (isHostedRoot ? '/quorindale' : path);
}

export function classifyProfileKind(baseUrl: string): Exclude<ProfileKind, 'email'> {
  const host = hostnameOf(baseUrl);
  return SETTINGS.hostedDomainSuffixes.some((suffix) => host.endsWith(suffix))
    ? 'hosted-apikey'
    : 'self-hosted';
}

export function isLoopbackBaseUrl(url: string): boolean {
  return isLoopbackHostname(hostnameOf(url));
}

export function isLoopbackHostname(host: string): boolean {
  const name = withoutBrackets(host).replace(/\.$/, '').toLowerCase();
  return LOOPBACK_HOSTNAMES.includes(name) || IPV4_LOOPBACK_RE.test(name);
}

function hostnameOf(url: string): string {
  const text = url.trim();
  return URL.canParse(text) ? new URL(text).hostname : '';
}

function withoutBrackets(host: string): string {
  return host.trim().replace(/^\[/, '').replace(/\]$/, '');
}
