export const ROOT_URI = 'halvet://';

/** Stands for the current user's root. */
export const HOME_ALIAS_URI = 'halvet://~';

const isBelowOrAt = (uri: string, root: string) => uri === root || uri.startsWith(`${root}/`);

/** A trailing slash has no meaning, but for the root's own two. */
export function trimResourceUri(uri: string): string {
  return uri === ROOT_URI ? uri : uri.replace(/\/+$/, '');
}

export const isHomeAliasUri = (uri: string): boolean => isBelowOrAt(uri, HOME_ALIAS_URI);

export const isUserScopeUri = (uri: string): boolean => isBelowOrAt(uri, 'halvet://user');

/** The two ways of writing what may be the same place while the user's id is unknown. */
export function isHomeUserPair(a: string, b: string): boolean {
  return (isHomeAliasUri(a) && isUserScopeUri(b)) || (isUserScopeUri(a) && isHomeAliasUri(b));
}

/** Two listed URIs name one node only when this gives the same for both: a file may be called `a%20b`. */
export function expandHomeAlias(uri: string, home?: string): string {
  const trimmed = trimResourceUri(uri);
  return home && isHomeAliasUri(trimmed) ? home + trimmed.slice(HOME_ALIAS_URI.length) : trimmed;
}

/** The server lists ids as they are; only a slash would change what the URI names. */
export function userRootUri(userId: string): string {
  return `halvet://user/${userId.trim().replaceAll('/', '%2F')}`;
}

/** How an address that the client built itself, or read in a text, is compared with a listed one. */
export function decodedResourceUri(uri: string): string {
  return trimResourceUri(uri)
    .split(/(\/|%2f)/i)
    .map((piece, i) => (i % 2 ? piece.toUpperCase() : decodeUriSegment(piece)))
    .join('');
}

/** Of the built-in resources, which nobody can write. */
export function isSystemScopeUri(uri: string): boolean {
  const segment = /^halvet:\/\/([^/]+)/i.exec(uri.trim())?.[1];
  return segment !== undefined && decodeUriSegment(segment).toLowerCase() === 'system';
}

/** An address that a text may link to, trimmed. */
export function validResourceUri(value: string | undefined): string | undefined {
  const uri = value?.trim() ?? '';
  const resource = /^halvet:\/\/[^\s\p{Cc}][^\p{Cc}\u2028\u2029]*$/iu;
  return uri === ROOT_URI || resource.test(uri) || /^https?:\/\/\S+$/i.test(uri) ? uri : undefined;
}

/** A resource address that came with a server's answer or a host's record, trimmed. */
export function parseHalvetUri(text: unknown): string | undefined {
  const uri = typeof text === 'string' ? text.trim() : '';
  return /^halvet:\/\/[^<>"'`]+$/i.test(uri) ? uri : undefined;
}

/** One spelling for addresses that people type: without doubled slashes or a slash at the end. */
export function canonicalHalvetUri(text: string): string {
  const path = text.trim().replace(/^halvet:\/+/i, '');
  return ROOT_URI + path.split('/').filter(Boolean).join('/');
}

export function parentHalvetUri(text: string): string | undefined {
  const uri = canonicalHalvetUri(text);
  if (uri === ROOT_URI) return undefined;
  return uri.slice(0, Math.max(uri.lastIndexOf('/'), ROOT_URI.length));
}

/** As it is when it can't be decoded. */
export function decodeUriSegment(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
