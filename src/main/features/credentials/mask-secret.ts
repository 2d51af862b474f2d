import { LONGEST_HIDDEN_WHOLE } from '@shared/install-command-key';

/** Masks a secret for display. */
export function maskSecret(secret: string): string {
  const text = secret.trim();
  if (!text) return '';
  return text.length <= LONGEST_HIDDEN_WHOLE ? '••••' : `${text.slice(0, 6)}••••${text.slice(-4)}`;
}
