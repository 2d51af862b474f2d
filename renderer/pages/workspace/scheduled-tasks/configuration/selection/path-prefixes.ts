import { canonicalHalvetUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';

/** Returns the path's ancestors below the root, outermost first, and then the path itself. */
export function pathPrefixes(path: string): string[] {
  const segments = canonicalHalvetUri(path).slice(ROOT_URI.length).split('/').filter(Boolean);
  return segments.map((_, index) => ROOT_URI + segments.slice(0, index + 1).join('/'));
}
