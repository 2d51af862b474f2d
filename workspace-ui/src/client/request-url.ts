import { trimTrailingSlashes } from '@shared/slash-paths';

export function joinUrl(base: string, path: string): string {
  return `${trimTrailingSlashes(base)}${path.startsWith('/') ? '' : '/'}${path}`;
}

/** Returns an empty string, or the query with its leading question mark. */
export function buildQueryString(query: Record<string, unknown> = {}): string {
  const parameters = new URLSearchParams();
  for (const [name, value] of Object.entries(query)) {
    if (value == null) continue;
    for (const item of Array.isArray(value) ? value : [value]) parameters.append(name, String(item));
  }
  return parameters.size ? `?${parameters}` : '';
}
