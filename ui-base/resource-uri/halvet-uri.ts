import { isAtOrBelow, trimTrailingSlashes } from '@shared/slash-paths';

export const ROOT_URI = 'halvet://';

/** The directory that holds the users' roots. */
export const USERS_URI = 'halvet://user';

/** Stands for the current user's root. */
export const HOME_ALIAS_URI = 'halvet://~';

/** Removes trailing slashes, except the two of the root URI. */
export function trimResourceUri(uri: string): string {
  return uri === ROOT_URI ? uri : trimTrailingSlashes(uri);
}

export const isHalvetUri = (text: string): boolean => /^halvet:\/\//i.test(text);

export const isHomeAliasUri = (uri: string): boolean => isAtOrBelow(uri, HOME_ALIAS_URI);

export const isUserScopeUri = (uri: string): boolean => isAtOrBelow(uri, USERS_URI);

/** Whether one URI uses "~" and the other names a user. Without the user's id, the two may be equal. */
export function isHomeUserPair(a: string, b: string): boolean {
  return (isHomeAliasUri(a) && isUserScopeUri(b)) || (isUserScopeUri(a) && isHomeAliasUri(b));
}

/** Expands "~" for comparing listed URIs. Doesn't decode them, since a file may be named `a%20b`. */
export function expandHomeAlias(uri: string, home?: string): string {
  const trimmed = trimResourceUri(uri);
  return home && isHomeAliasUri(trimmed) ? home + trimmed.slice(HOME_ALIAS_URI.length) : trimmed;
}

/** The server lists user ids unencoded, so only a slash needs escaping. */
export function userRootUri(userId: string): string {
  return `halvet://user/${userId.trim().replaceAll('/', '%2F')}`;
}

/** Decodes a URI that the client built or found in a text, for comparison with a listed one. */
export function decodedResourceUri(uri: string): string {
  return trimResourceUri(uri)
    .split(/(\/|%2f)/i)
    .map((piece, i) => (i % 2 ? piece.toUpperCase() : decodeUriSegment(piece)))
    .join('');
}

/**
 * Escapes the percent signs of a URI that is to be created, because the server decodes it: the folder `a%20b`
 * would become `a b`. An escaped slash already stands for itself.
 */
export const escapePercentSigns = (uri: string): string => uri.replace(/%(?!2f)/gi, '%25');

/** Whether a URI belongs to the read-only built-in resources. */
export function isSystemScopeUri(uri: string): boolean {
  const segment = /^halvet:\/\/([^/]+)/i.exec(uri.trim())?.[1];
  return segment !== undefined && decodeUriSegment(segment).toLowerCase() === 'system';
}

/** Returns the trimmed URI if a text may link to it. */
export function validResourceUri(value: string | undefined): string | undefined {
  const uri = value?.trim() ?? '';
  const resource = /^halvet:\/\/[^\s\p{Cc}][^\p{Cc}\u2028\u2029]*$/iu;
  return uri === ROOT_URI || resource.test(uri) || /^https?:\/\/\S+$/i.test(uri) ? uri : undefined;
}

/** Validates and trims a resource URI from a server response or the host. */
export function parseHalvetUri(text: unknown): string | undefined {
  const uri = typeof text === 'string' ? text.trim() : '';
  return /^halvet:\/\/[^<>"'`]+$/i.test(uri) ? uri : undefined;
}

/** Normalises a typed URI by removing doubled and trailing slashes. */
export function canonicalHalvetUri(text: string): string {
  const path = text.trim().replace(/^halvet:\/+/i, '');
  return ROOT_URI + path.split('/').filter(Boolean).join('/');
}

export function parentHalvetUri(text: string): string | undefined {
  const uri = canonicalHalvetUri(text);
  if (uri === ROOT_URI) return undefined;
  return uri.slice(0, Math.max(uri.lastIndexOf('/'), ROOT_URI.length));
}

/** Returns the text unchanged if it can't be decoded. */
export function decodeUriSegment(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
