import { addConnectionHeaders, setHeader } from '@main/features/credentials/connection-headers';
import type { ResolvedApiKeyProfile } from '@main/features/credentials/credentials.service';
import type { ScopeSelection } from '@shared/connections';
import { Headers } from 'undici';

type CallerHeaders = Record<string, string>;

/** Identity headers, which callers may not set on requests to the hosted service. */
const HOSTED_API_KEY_STRIPPED_HEADERS = [
  'authorization',
  'cookie',
  'v-resource-id',
  'x-csrf-token',
  'x-quorindale-account',
  'x-quorindale-user',
];
const EMAIL_RESERVED_HEADERS = ['accept', ...HOSTED_API_KEY_STRIPPED_HEADERS];

export function buildApiKeyDataPlaneHeaders(
  profile: ResolvedApiKeyProfile,
  callerHeaders: CallerHeaders = {},
): Headers {
  const dropped = profile.kind === 'hosted-apikey' ? HOSTED_API_KEY_STRIPPED_HEADERS : ['authorization'];
  const headers = new Headers({ Accept: 'application/json' });
  copyHeaders(callerHeaders, headers, dropped);
  addConnectionHeaders(headers, profile.apiKey, profile.extraHeaders);
  return headers;
}

/** The cookies come from the account's own jar. */
export function buildEmailDataPlaneHeaders(
  csrfToken: string,
  selection: ScopeSelection | null,
  callerHeaders: CallerHeaders = {},
): Headers {
  const accept = Object.entries(callerHeaders).find(([name]) => name.toLowerCase() === 'accept')?.[1];
  const headers = new Headers();
  copyHeaders(callerHeaders, headers, EMAIL_RESERVED_HEADERS);
  setHeader(headers, 'Accept', accept ?? 'application/json');
  if (csrfToken) setHeader(headers, 'X-CSRF-Token', csrfToken);
  if (selection) {
    setHeader(headers, 'V-Resource-Id', selection.libraryId);
    setHeader(headers, 'X-Quorindale-Account', selection.spaceId);
    setHeader(headers, 'X-Quorindale-User', selection.userId);
  }
  return headers;
}

function copyHeaders(from: CallerHeaders, to: Headers, dropped: readonly string[]): void {
  for (const [name, value] of Object.entries(from)) {
    if (!dropped.includes(name.toLowerCase())) setHeader(to, name, value);
  }
}
