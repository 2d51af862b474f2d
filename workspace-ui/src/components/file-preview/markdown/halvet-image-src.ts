import { decodeUriSegment } from '@ui-base/resource-uri/halvet-uri';

/** The renderer's sanitiser drops image sources of unknown schemes, so a `halvet://` source travels as a path. */
const PREFIX = './__kx_halvet_image__/';

const isHalvetSrc = (src: string): boolean => /^halvet:\/\//i.test(src);

export const rewriteHalvetImageSrc = (src: string): string =>
  isHalvetSrc(src) ? PREFIX + encodeURIComponent(src.toWellFormed()) : src;

export function restoreHalvetImageSrc(src: string): string {
  const restored = src.startsWith(PREFIX) ? decodeUriSegment(src.slice(PREFIX.length)) : src;
  return isHalvetSrc(restored) ? restored : src;
}
