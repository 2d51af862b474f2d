import { trimTrailingSlashes } from '@shared/slash-paths';

const SHARED_RESOURCES = 'halvet://resources/';

/** Normalises a server directory URI to end in exactly one slash. */
export function normalizeTargetDirectoryUri(uri: string): string {
  const trimmed = uri.trim();
  return /^halvet:\/\/[^/]/.test(trimmed) ? `${trimTrailingSlashes(trimmed)}/` : SHARED_RESOURCES;
}

export function classifyTargetScope(uri: string): 'shared' | 'personal' {
  return normalizeTargetDirectoryUri(uri).startsWith(SHARED_RESOURCES) ? 'shared' : 'personal';
}

/** Whether a file or folder gets an address below the target. The parts of a path are trimmed there. */
export function staysBelowTarget(relativePath: string): boolean {
  return !relativePath.split('/').some((name) => ['', '.', '..'].includes(name.trim()));
}

/** Returns the server directory for a file of the folder. */
export function resolveTargetParentUri(targetUri: string, relativePath: string): string {
  const directories = relativePath.split('/').filter(Boolean).slice(0, -1);
  const names = directories.map((name) => name.trim()).filter(Boolean);
  return normalizeTargetDirectoryUri(targetUri) + names.map((name) => `${encodePercent(name)}/`).join('');
}

/** Returns the address of a file of the folder. */
export function resolveTargetUri(targetUri: string, relativePath: string): string {
  const name = relativePath.slice(relativePath.lastIndexOf('/') + 1);
  return resolveTargetParentUri(targetUri, relativePath) + encodePercent(name);
}

/** The server decodes addresses, so "sub%203" would arrive as "sub 3". */
const encodePercent = (name: string) => name.replaceAll('%', '%25');
