import { decodeBytes, markedEncoding } from './decode-bytes';
import { detectEncoding } from './detect-encoding';

/** Returns the text of a file in another encoding than UTF-8, or nothing if the bytes are valid UTF-8. */
export function decodeOtherEncoding(bytes: Uint8Array): string | undefined {
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes);
    return undefined;
  } catch {
    // The detector sees only the head of what it gets, and a long file may begin with English text.
    const firstTelling = bytes.findIndex((byte) => byte >= 0x80);
    // The byte before keeps the detector from taking FF FE inside a text for a byte-order mark.
    const telling = bytes.subarray(Math.max(firstTelling - 1, 0));
    return decodeBytes(bytes, markedEncoding(bytes) ?? detectEncoding(telling));
  }
}
