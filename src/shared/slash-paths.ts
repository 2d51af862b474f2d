/** Long listings call this for every entry, and the pattern alone would try each slash of the text. */
export const trimTrailingSlashes = (text: string): string =>
  text.endsWith('/') ? text.replace(/\/+$/, '') : text;

/** Returns the last segment of a URI, without decoding it. */
export function uriBaseName(uri: string): string {
  const trimmed = trimTrailingSlashes(uri);
  return trimmed.slice(trimmed.lastIndexOf('/') + 1);
}

/** `ancestor` must have no trailing slash. */
export const isBelow = (path: string, ancestor: string): boolean => path.startsWith(`${ancestor}/`);

export const isAtOrBelow = (path: string, ancestor: string): boolean =>
  path === ancestor || isBelow(path, ancestor);
