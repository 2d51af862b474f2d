import { isUtf8 } from 'node:buffer';
import type { ProxyFetchResponse } from '@shared/proxy';

const BYTE_ORDER_MARK = Buffer.from([0xef, 0xbb, 0xbf]);

/** Encodes a body for IPC: as text if it round-trips byte for byte, otherwise as base64. */
export function carriedBody(
  bytes: Buffer,
  contentType: string,
): Pick<ProxyFetchResponse, 'bodyText' | 'bodyBase64'> {
  const isText =
    !isBinaryContentType(contentType) &&
    isUtf8(bytes) &&
    // Text decoders drop the byte order mark.
    !bytes.subarray(0, BYTE_ORDER_MARK.length).equals(BYTE_ORDER_MARK);
  return isText
    ? { bodyText: bytes.toString('utf8') }
    : { bodyText: '', bodyBase64: bytes.toString('base64') };
}

export function isBinaryContentType(contentType: string): boolean {
  const type = contentType.toLowerCase();
  if (/json|^text\/|xml|javascript/.test(type)) return false;
  return /^(?:image|audio|video)\/|octet-stream|application\/(?:pdf|zip)/.test(type);
}
