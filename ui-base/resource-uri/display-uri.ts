import { uriBaseName } from '@shared/slash-paths';
import { decodeUriSegment, ROOT_URI } from './halvet-uri';

// Control characters and URI delimiters stay encoded, since decoding them would change the URI's meaning.
const KEPT = /(\/|%(?:[01][0-9a-f]|2[13-9a-cf]|3[abdf]|40|5[bcd]|7f))/i;

export const uriDisplayName = (uri: string): string => decodeUriSegment(uriBaseName(uri));

/** Decodes a URI path for display, as far as it still identifies the same resource. */
export function displayUriPath(path: string): string {
  return path
    .split(KEPT)
    .map((piece, i) => (i % 2 ? piece : decodeUriSegment(piece)))
    .join('');
}

export const displayHalvetUri = (text: string): string =>
  text.startsWith(ROOT_URI) ? displayUriPath(text) : text;
