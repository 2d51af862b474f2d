/** Random bytes in hexadecimal; the first is never 0, which some readers of traces take for no id. */
export function randomHexId(bytes: 8 | 16): string {
  const random = crypto.getRandomValues(new Uint8Array(bytes));
  random[0] ||= 1;
  return Array.from(random, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
