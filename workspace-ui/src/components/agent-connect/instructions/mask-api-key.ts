const MASK = '******';
const VISIBLE_ENDS = 3;

/** Returns the form in which the guides show an API key. */
export function maskApiKey(apiKey: string): string {
  const key = apiKey.trim();
  if (!key) return '';
  if (key.length <= 2 * VISIBLE_ENDS || /^\*+$/.test(key)) return MASK;
  return key.slice(0, VISIBLE_ENDS) + MASK + key.slice(-VISIBLE_ENDS);
}

/** Replaces every key token. The callback keeps a `$&` in the key from being read as a pattern. */
export const replaceKeyToken = (text: string, keyToken: string, key: string): string =>
  text.replaceAll(keyToken, () => key);
