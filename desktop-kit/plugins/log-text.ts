const REDACTED = '[redacted]';

/** Formats logged values as text, redacting the values of secret keys. */
export function logTextWriter(secretKeys: readonly string[]): (value: unknown) => string {
  const keys = secretKeys.join('|') || '(?!)';
  const secretKey = new RegExp(keys, 'i');
  // A value is a quoted string, the rest of a header line after a colon, or one word after an equals sign.
  const secretText = new RegExp(
    `((?:${keys})[\\w-]{0,32}\\\\?["']?[ \\t]*[:=][ \\t]*)` +
      `("(?:[^"\\\\]|\\\\.)*"?|'[^']*'?|(?<=:[ \\t]*)[^\\r\\n]+|[^\\s&;,"']+)`,
    'gi',
  );
  const plain = (value: unknown) => {
    const text = value instanceof Error ? (value.stack ?? value.message) : value;
    return typeof text === 'string' ? text.replace(secretText, `$1${REDACTED}`) : text;
  };

  return (value) => {
    try {
      const text = plain(value);
      if (typeof text === 'string') return text;
      return String(JSON.stringify(text, (key, member) => (secretKey.test(key) ? REDACTED : plain(member))));
    } catch {
      return '[a value without a text]';
    }
  };
}
