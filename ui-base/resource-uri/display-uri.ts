import { decodeUriSegment, ROOT_URI } from './halvet-uri';

// Control characters and whatever separates the parts of an address: decoded, they would read as another one.
const KEPT = /(\/|%(?:[01][0-9a-f]|2[13-9a-cf]|3[abdf]|40|5[bcd]|7f))/i;

/** The last name of an address, as it is written there. */
export function uriBaseName(uri: string): string {
  const trimmed = uri.replace(/\/+$/, '');
  return trimmed.slice(trimmed.lastIndexOf('/') + 1);
}

export const uriDisplayName = (uri: string): string => decodeUriSegment(uriBaseName(uri));

/** Readable, and still the address of the same place. */
export function displayUriPath(path: string): string {
  return path
    .split(KEPT)
    .map((piece, i) => (i % 2 ? piece : decodeUriSegment(piece)))
    .join('');
}

export const displayHalvetUri = (text: string): string =>
  text.startsWith(ROOT_URI) ? displayUriPath(text) : text;
