import { isBelow, trimTrailingSlashes } from '@shared/slash-paths';
import {
  decodedResourceUri,
  HOME_ALIAS_URI,
  isHomeAliasUri,
  isUserScopeUri,
  ROOT_URI,
  trimResourceUri,
} from '@ui-base/resource-uri/halvet-uri';

/** Returns the one form under which a node is compared: trimmed, and with the home alias expanded if known. */
export type IdentifyUri = (uri: string) => string;

export const EXAMPLE_SKILLS_URI = 'halvet://system/compile/example-skills';

const USER_ROOT_PATTERN = /^halvet:\/\/user\/[^/]+/;

/** Returns the lower-cased path segments, for telling what kind of node a URI names. */
export function uriSegments(uri: string): string[] {
  const path = uri.replace(/^halvet:\/*/i, '').replace(/[?#].*$/s, '');
  return path
    .split('/')
    .map((segment) => segment.trim().toLowerCase())
    .filter(Boolean);
}

export function isSameOrDescendant(uri: string, ancestor: string): boolean {
  return uri === ancestor || isBelow(uri, trimTrailingSlashes(ancestor));
}

export const isExampleSkillUri = (uri: string): boolean =>
  isSameOrDescendant(uri.toLowerCase(), EXAMPLE_SKILLS_URI);

/** Returns the URIs from the root's child down to the target, or none when the target is not below the root. */
export function ancestorUris(root: string, target: string | undefined): string[] {
  const prefix = root.endsWith('/') ? root : `${root}/`;
  if (!target?.startsWith(prefix)) return [];
  const segments = target.slice(prefix.length).split('/').filter(Boolean);
  return segments.map((_, index) => prefix + segments.slice(0, index + 1).join('/'));
}

/** Like `ancestorUris`, but the root and the target may spell the user's root differently. */
export function ancestorChain(root: string, target: string): string[] {
  const trimmedTarget = trimResourceUri(target);
  const chain = ancestorUris(spelledLike(trimResourceUri(root), trimmedTarget), trimmedTarget);
  return chain.at(-1) === trimmedTarget ? chain : [];
}

/**
 * Returns the URI as a tree lists it. Links are often percent-encoded, while the server lists names as they are.
 * A name that is listed as spelt isn't decoded, since a file may be called `a%20b`.
 */
export function listedSpelling(uri: string, isListed: (uri: string) => boolean): string {
  if (!uri.includes('%')) return uri;
  let listed = ROOT_URI;
  for (const name of trimResourceUri(uri).slice(ROOT_URI.length).split('/')) {
    const parent = listed === ROOT_URI ? listed : `${listed}/`;
    const decoded = parent + decodedResourceUri(name);
    listed = !isListed(parent + name) && isListed(decoded) ? decoded : parent + name;
  }
  return listed;
}

/** Two URIs with the same result may name the same node while the user's id is unknown. */
export const canonicalUserUri = (uri: string): string =>
  trimResourceUri(uri).replace(USER_ROOT_PATTERN, HOME_ALIAS_URI);

/** Returns which of the two spellings of a user's nodes the URI uses, if any. */
export function homeFormOf(uri: string): 'alias' | 'user' | undefined {
  if (isHomeAliasUri(uri)) return 'alias';
  return isUserScopeUri(uri) ? 'user' : undefined;
}

function spelledLike(root: string, target: string): string {
  const userRoot = USER_ROOT_PATTERN.exec(target)?.[0];
  if (userRoot && isHomeAliasUri(root)) return userRoot + root.slice(HOME_ALIAS_URI.length);
  return isHomeAliasUri(target) ? canonicalUserUri(root) : root;
}
