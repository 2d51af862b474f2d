export interface ImageDimensions {
  width: number;
  height: number;
}

/** Enough to reach the frame header of nearly every JPEG. */
export const IMAGE_HEADER_BYTES = 256 * 1024;

/** Above this the user is asked before the image is decoded. */
export const CONFIRM_PIXELS = 40_000_000;
export const MAX_PIXELS = 100_000_000;

const PNG = '\x89PNG';
const JPEG = '\xff\xd8';

/** Markers in the range of JPEG frame headers that mean something else. */
const NOT_FRAME_MARKERS = [0xc4, 0xc8, 0xcc];

export const isImageHead = (head: Uint8Array): boolean =>
  head.length >= 4 && ([PNG, `${JPEG}\xff`, 'GIF'].some((start) => hasText(head, 0, start)) || isWebp(head));

/** Returns the number of pixels that the header declares, or 0 when it doesn't tell. */
export function declaredPixels(head: Uint8Array): number {
  const { width = 0, height = 0 } = readImageDimensions(head) ?? {};
  return width * height;
}

/** Reads the size of a PNG, GIF, JPEG or WebP image without decoding it. */
export function readImageDimensions(head: Uint8Array): ImageDimensions | undefined {
  const view = new DataView(head.buffer, head.byteOffset, head.byteLength);
  if (head.length >= 24 && hasText(head, 0, PNG))
    return { width: view.getUint32(16), height: view.getUint32(20) };
  if (head.length >= 10 && hasText(head, 0, 'GIF')) {
    return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
  }
  if (hasText(head, 0, JPEG)) return jpegDimensions(view);
  return head.length >= 30 && isWebp(head) ? webpDimensions(head, view) : undefined;
}

function jpegDimensions(view: DataView): ImageDimensions | undefined {
  let position = 2;
  while (position + 8 < view.byteLength) {
    if (view.getUint8(position) !== 0xff) {
      position += 1;
      continue;
    }
    const marker = view.getUint8(position + 1);
    if (marker >= 0xc0 && marker <= 0xcf && !NOT_FRAME_MARKERS.includes(marker)) {
      return { width: view.getUint16(position + 7), height: view.getUint16(position + 5) };
    }
    const length = view.getUint16(position + 2);
    if (length < 2) break;
    position += 2 + length;
  }
  return undefined;
}

function webpDimensions(head: Uint8Array, view: DataView): ImageDimensions | undefined {
  if (hasText(head, 12, 'VP8X')) {
    const uint24 = (offset: number) => view.getUint16(offset, true) + (view.getUint8(offset + 2) << 16);
    return { width: 1 + uint24(24), height: 1 + uint24(27) };
  }
  if (!hasText(head, 12, 'VP8L') || head[20] !== 0x2f) return undefined;
  const bits = view.getUint32(21, true);
  return { width: 1 + (bits & 0x3fff), height: 1 + ((bits >>> 14) & 0x3fff) };
}

const isWebp = (head: Uint8Array) => hasText(head, 0, 'RIFF') && hasText(head, 8, 'WEBP');

const hasText = (bytes: Uint8Array, offset: number, text: string) =>
  String.fromCharCode(...bytes.subarray(offset, offset + text.length)) === text;
