import {
  canonicalHalvetUri,
  HOME_ALIAS_URI,
  ROOT_URI,
  trimResourceUri,
  userRootUri,
} from '@ui-base/resource-uri/halvet-uri';

export const SHARED_RESOURCES_ROOT = 'halvet://resources/';

export const personalResourcesRoot = (userId?: string): string => `${homeOf(userId)}/resources/`;

export const skillsRootUri = (userId?: string): string => `${homeOf(userId)}/skills/`;

/** Returns the directory with exactly one trailing slash, or the shared root if the text names no directory. */
export function normalizeTargetDirectory(text: string): string {
  const uri = text.trim();
  if (!uri.startsWith(ROOT_URI) || canonicalHalvetUri(uri) === ROOT_URI) return SHARED_RESOURCES_ROOT;
  return `${trimResourceUri(uri)}/`;
}

function homeOf(userId = ''): string {
  const id = userId.trim();
  return id && id !== 'default' ? userRootUri(id) : HOME_ALIAS_URI;
}
