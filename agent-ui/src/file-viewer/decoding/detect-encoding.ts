import { analyse } from 'chardet';
import { markedEncoding, normalizeEncoding, type TextEncoding } from './decode-bytes';

const DETECTION_WINDOW = 256 * 1024;

/** Pass `truncated` when the bytes are the head of a file, and so may end inside a character. */
export function detectEncoding(bytes: Uint8Array, truncated = false): TextEncoding {
  const marked = markedEncoding(bytes);
  if (marked) return marked;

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
