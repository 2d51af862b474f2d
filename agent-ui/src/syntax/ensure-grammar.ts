import { coreGrammars, syntaxGrammarLoaders } from './grammar-loaders';
import { loadSyntaxGrammar } from './highlighter';

/** Resolves to whether the grammar is now registered. Never rejects: callers go on without colours. */
export async function ensureGrammar(key: string | undefined): Promise<boolean> {
  if (!key || !(coreGrammars.includes(key) || syntaxGrammarLoaders.has(key))) return false;
  try {
    return (await loadSyntaxGrammar(key)) !== undefined;
  } catch {
    return false;
  }
}
