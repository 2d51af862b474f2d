// Newer browsers have much faster native methods, which TypeScript's types don't include yet.
type NativeEncoder = { toBase64?(): string };
type NativeDecoder = { fromBase64?(text: string): Uint8Array<ArrayBuffer> };

// A multiple of three, so that the pieces join without padding; larger ones overflow the call stack.
const PIECE_BYTES = 0x6000;

export function encodeBase64Bytes(bytes: Uint8Array): string {
  const native = (bytes as NativeEncoder).toBase64?.();
  if (native !== undefined) return native;
  const pieces: string[] = [];
  for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
    pieces.push(btoa(String.fromCharCode(...bytes.subarray(start, start + PIECE_BYTES))));
  }
  return pieces.join('');
}

export function decodeBase64Bytes(text: string): Uint8Array<ArrayBuffer> {
  const native = (Uint8Array as NativeDecoder).fromBase64?.(text);
  if (native) return native;
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index);
  return bytes;
}
