import { isUtf8 } from 'node:buffer';
import type { ProxyFetchResponse } from '@shared/proxy';

const BYTE_ORDER_MARK = Buffer.from([0xef, 0xbb, 0xbf]);

/** Text travels as text only where it comes out again byte for byte. */
export function carriedBody(
  bytes: Buffer,
  contentType: string,
): Pick<ProxyFetchResponse, 'bodyText' | 'bodyBase64'> {
  const isText =
    !isBinaryContentType(contentType) &&
    isUtf8(bytes) &&
    // Readers of text swallow the mark.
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
