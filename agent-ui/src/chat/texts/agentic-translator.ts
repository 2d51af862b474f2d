import { agenticMessages } from './agentic-messages';

/** A tree of texts, addressed by dotted keys. */
export interface MessageCatalog {
  readonly [name: string]: string | MessageCatalog;
}

type MessageVariables = Readonly<Record<string, unknown>>;

export type AgenticTranslator = (key: string, variables?: MessageVariables) => string;

/** Returns a translator over `messages` that falls back to the default catalog, and then to the key. */
export function createAgenticTranslator(messages: MessageCatalog): AgenticTranslator {
  return (key, variables) => {
    const text = lookupMessage(messages, key) ?? lookupMessage(agenticMessages, key);
    return text === undefined ? key : interpolateMessage(text, variables);
  };
}

function lookupMessage(messages: MessageCatalog, key: string): string | undefined {
  let value: string | MessageCatalog | undefined = messages;
  for (const name of key.split('.')) {
    if (typeof value !== 'object' || !Object.hasOwn(value, name)) return undefined;
    value = value[name];
  }
  return typeof value === 'string' ? value : undefined;
}

/** Replaces in a single pass, so that a value which itself contains `{name}` is shown as it is. */
function interpolateMessage(text: string, variables: MessageVariables = {}): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(variables, name) ? String(variables[name] ?? '') : placeholder,
  );
}
