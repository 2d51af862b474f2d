import { toHex } from '@ui-base/text/hex';

/** Returns random bytes in hexadecimal. The first is never 0, which some trace readers treat as no id. */
export function randomHexId(bytes: 8 | 16): string {
  const random = crypto.getRandomValues(new Uint8Array(bytes));
  random[0] ||= 1;
  return toHex(random);
}
