// Short secrets would be readable from their ends: at least seven characters always stay hidden.
export const LONGEST_HIDDEN_WHOLE = 16;

/** A secret as the interface may show it. */
export function maskSecret(secret: string): string {
  const text = secret.trim();
  if (!text) return '';
  return text.length <= LONGEST_HIDDEN_WHOLE ? '••••' : `${text.slice(0, 6)}••••${text.slice(-4)}`;
}
