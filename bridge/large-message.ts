/// <reference lib="es2024.string" />

const LARGE_LENGTH = 256 * 1024;
/** Strings this long are sent outside the JSON, to avoid copying and escaping them repeatedly. */
const LONG_TEXT_LENGTH = 64 * 1024;
const PLACE = 'qelt-desktop-kit:text';
// This byte occurs in no UTF-8 text.
const SEPARATOR = 0xff;

/** The JSON of a message, then the long texts in it, as the pieces of an HTTP body. */
export type PackedMessage = [json: string, ...texts: (string | Uint8Array<ArrayBuffer>)[]];

/** A large message travels as the body of an HTTP exchange, many times faster than over a socket. */
export function isLarge(pieces: PackedMessage): boolean {
  return pieces.length > 1 || pieces[0].length >= LARGE_LENGTH;
}

export function packMessage(message: unknown): PackedMessage {
  const texts: string[] = [];
  const json = JSON.stringify(message, (_key, value) =>
    // A lone surrogate would not survive encoding as UTF-8.
    typeof value === 'string' && value.length >= LONG_TEXT_LENGTH && value.isWellFormed()
      ? { [PLACE]: texts.push(value) - 1 }
      : value,
  );
  return [json, ...texts.flatMap((text) => [new Uint8Array([SEPARATOR]), text])];
}

export function unpackMessage(body: Uint8Array): unknown {
  const pieces: string[] = [];
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  for (let start = 0; start <= body.length; ) {
    const separator = body.indexOf(SEPARATOR, start);
    const end = separator < 0 ? body.length : separator;
    pieces.push(decoder.decode(body.subarray(start, end)));
    start = end + 1;
  }
  const [json = '', ...texts] = pieces;
  if (!texts.length) return JSON.parse(json);
  return JSON.parse(json, (_key, value) => (value && PLACE in Object(value) ? texts[value[PLACE]] : value));
}
