export type TextEncoding =
  'utf-8' | 'utf-16le' | 'utf-16be' | 'gb18030' | 'big5' | 'shift_jis' | 'windows-1252';

const ENCODINGS_BY_NAME: [RegExp, TextEncoding][] = [
  [/utf-16le/, 'utf-16le'],
  [/utf-16be/, 'utf-16be'],
  [/gb18030|gbk/, 'gb18030'],
  [/big5/, 'big5'],
  [/shift|sjis/, 'shift_jis'],
  [/windows-1252|iso-8859-1/, 'windows-1252'],
];

const BYTE_ORDER_MARKS: [number[], TextEncoding][] = [
  [[0xef, 0xbb, 0xbf], 'utf-8'],
  [[0xff, 0xfe], 'utf-16le'],
  [[0xfe, 0xff], 'utf-16be'],
];

/** Returns the encoding that a leading byte-order mark names. */
export function markedEncoding(bytes: Uint8Array): TextEncoding | undefined {
  return BYTE_ORDER_MARKS.find(([mark]) => mark.every((byte, index) => bytes[index] === byte))?.[1];
}

/** Maps a charset name to one of the supported encodings; anything unknown is read as UTF-8. */
export function normalizeEncoding(charset: string | null | undefined): TextEncoding {
  const name = (charset ?? '').toLowerCase().replace(/[_\s]/g, '-');
  return ENCODINGS_BY_NAME.find(([pattern]) => pattern.test(name))?.[1] ?? 'utf-8';
}

/** Never throws: malformed bytes become U+FFFD. With `truncated`, a character cut off at the end is dropped. */
export function decodeBytes(bytes: ArrayBuffer | Uint8Array, encoding = 'utf-8', truncated = false): string {
  return new TextDecoder(normalizeEncoding(encoding)).decode(bytes, { stream: truncated });
}

/** Unifies line ends and removes what could disguise the text: NUL and the bidirectional controls. */
export function sanitizePreviewText(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .replaceAll('\0', '\uFFFD')
    .replace(/[\u202A-\u202E\u2066-\u2069]/g, '');
}
