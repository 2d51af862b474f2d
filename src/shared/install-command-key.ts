import { powershellQuote, shellQuote } from './shell-quote';

/** Longer secrets show their ends when masked. At least seven characters always stay hidden. */
export const LONGEST_HIDDEN_WHOLE = 16;

const KEY_PLACEHOLDER = '<YOUR_API_KEY>';
const KEY_OPTION = ' --api-key ';

/** Returns the form in which an install command shows an API key. */
export function maskCommandKey(apiKey: string): string {
  if (!apiKey) return KEY_PLACEHOLDER;
  return apiKey.length > LONGEST_HIDDEN_WHOLE ? `${apiKey.slice(0, 4)}****${apiKey.slice(-4)}` : '****';
}

/**
 * Puts the whole key into an install command, whose last option is the masked key. Running the command
 * with the mask would overwrite a working key, so a mask that isn't of `apiKey` becomes a placeholder.
 */
export function withWholeKey(command: string, apiKey = ''): string {
  const position = command.lastIndexOf(KEY_OPTION);
  if (position < 0) return command;
  const start = command.slice(0, position + KEY_OPTION.length);
  const quote = command.startsWith('& ') ? powershellQuote : shellQuote;
  const isSameKey = apiKey !== '' && command === start + quote(maskCommandKey(apiKey));
  return start + quote(isSameKey ? apiKey : KEY_PLACEHOLDER);
}
