type TextValues = Readonly<Record<string, unknown>>;

/** Returns the text to show for a key. `chinese` is the default, with `{name}` placeholders. */
export type Translate = (key: string, values: TextValues, chinese: string) => string;

/** The translate function without a host: shows the Chinese default. A placeholder without a value stays. */
export const fillPlaceholders: Translate = (_key, values, chinese) =>
  chinese.replace(/\{([^{}]+)\}/g, (placeholder, name: string) => String(values[name] ?? placeholder));
