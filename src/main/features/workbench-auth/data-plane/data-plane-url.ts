import { trimTrailingSlashes } from '@shared/slash-paths';

const API_SEGMENT = '/quorindale';

/** Appends a server path to a base URL without repeating a segment that both contain. */
export function resolveDataPlaneUrl(baseRoot: string, pathWithQuery: string): string {
  const root = trimTrailingSlashes(baseRoot);
  const path = pathWithQuery.startsWith('/') ? pathWithQuery : `/${pathWithQuery}`;
  const isDoubled = root.endsWith(API_SEGMENT) && path.startsWith(`${API_SEGMENT}/`);
  return root + (isDoubled ? path.slice(API_SEGMENT.length) : path);
}
