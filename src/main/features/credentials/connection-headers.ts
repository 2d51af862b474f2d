import { textFor } from '@desktop-kit/services/interface-language';
import type { HeaderEntry } from '@shared/connections';
import type { Headers } from 'undici';

/** Adds the credentials and custom headers of an API-key connection, overriding the caller's. */
export function addConnectionHeaders(
  headers: Headers,
  apiKey: string,
  extraHeaders: readonly HeaderEntry[] = [],
): void {
  setHeader(headers, 'Authorization', `Bearer ${apiKey}`);
  for (const { key, value } of extraHeaders) {
    const name = key.trim();
    if (name && name.toLowerCase() !== 'authorization') setHeader(headers, name, value.trim());
  }
}

/** Replaces the platform's error, which would quote the value, possibly a secret. */
export function setHeader(headers: Headers, name: string, value: string): void {
  try {
    headers.set(name, value);
  } catch {
    throw new Error(
      textFor(
        `请求头 ${name} 含有无法发送的字符`,
        `The request header ${name} has characters that can't be sent`,
      ),
    );
  }
}
