import type { HeaderEntry } from '@shared/connections';
import type { Headers } from 'undici';

/** Adds the rights and the own headers of an API-key connection; they replace what a caller has set. */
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

/** The platform's own message would quote the value, which may be a secret. */
export function setHeader(headers: Headers, name: string, value: string): void {
  try {
    headers.set(name, value);
  } catch {
    throw new Error(`请求头 ${name} 含有无法发送的字符`);
  }
}
