import { analyse } from 'chardet';
import { normalizeEncoding, type TextEncoding } from './decode-bytes';

const DETECTION_WINDOW = 256 * 1024;

const BYTE_ORDER_MARKS: [number[], TextEncoding][] = [
  [[0xef, 0xbb, 0xbf], 'utf-8'],
  [[0xff, 0xfe], 'utf-16le'],
  [[0xfe, 0xff], 'utf-16be'],
];

/** Pass `truncated` when the bytes are the head of a file, and so may end inside a character. */
export function detectEncoding(bytes: Uint8Array, truncated = false): TextEncoding {
  const marked = BYTE_ORDER_MARKS.find(([mark]) => mark.every((byte, index) => bytes[index] === byte));
  if (marked) return marked[1];

  const head = bytes.subarray(0, DETECTION_WINDOW);
  // Valid UTF-8 is accepted first, because the detector misjudges short Chinese text.
  if (isValidUtf8(head, truncated || head.length < bytes.length)) return 'utf-8';
  return normalizeEncoding(analyse(head)[0]?.name);
}

function isValidUtf8(bytes: Uint8Array, truncated: boolean): boolean {
  try {
    new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: truncated });
    return true;
  } catch {
    return false;
  }
}
