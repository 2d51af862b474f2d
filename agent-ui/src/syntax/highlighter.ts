import type PrismCore from 'prismjs';
import type { Grammar } from 'prismjs';
import { syntaxGrammarDependencies, syntaxGrammarLoaders } from './grammar-loaders';

export type Highlighter = typeof PrismCore;

let highlighter: Highlighter | undefined;

/**
 * Loads prismjs. Import it nowhere else: a grammar module that runs before the core or before its base
 * throws, and stays broken until the page reloads.
 */
async function loadHighlighter(): Promise<Highlighter> {
  // Without these flags the core recolours every `code.language-*` of the page, and answers a worker's messages.
  (globalThis as { Prism?: object }).Prism ??= { manual: true, disableWorkerMessageHandler: true };
  highlighter ??= (await import('prismjs')).default;
  return highlighter;
}

/** Returns the highlighter if it has been loaded. */
export function loadedHighlighter(): Highlighter | undefined {
  return highlighter;
}

/** Returns the grammar if it has been loaded. */
export function registeredGrammar(key: string): Grammar | undefined {
  const grammar = highlighter && Object.hasOwn(highlighter.languages, key) && highlighter.languages[key];
  // The registry also holds functions, such as `extend`.
  return typeof grammar === 'object' ? grammar : undefined;
}

/** Loads a grammar after those it builds on. Resolves to `undefined` for an unknown key; rejects if loading fails. */
export async function loadSyntaxGrammar(key: string): Promise<Grammar | undefined> {
  await loadHighlighter();
  await Promise.all((syntaxGrammarDependencies.get(key) ?? []).map(loadSyntaxGrammar));
  if (!registeredGrammar(key)) await syntaxGrammarLoaders.get(key)?.();
  return registeredGrammar(key);
}
