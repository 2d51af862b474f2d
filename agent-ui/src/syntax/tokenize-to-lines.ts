import type { TokenStream } from 'prismjs';
import { loadedHighlighter, registeredGrammar } from './highlighter';

/** A run of characters within one line, with its token types from the outermost inwards. */
export interface TokenSegment {
  text: string;
  types: readonly string[];
}

/** Returns one list of segments per line, or `undefined` if the text is empty or the grammar is not loaded. */
export function tokenizeToLines(text: string, key: string | undefined): TokenSegment[][] | undefined {
  const grammar = key && registeredGrammar(key);
  const highlighter = loadedHighlighter();
  if (!text || !grammar || !highlighter) return undefined;
  try {
    const lines: TokenSegment[][] = [[]];
    appendTokens(lines, highlighter.tokenize(text, grammar), []);
    return lines;
  } catch {
    // Some inputs overflow the stack of a grammar's patterns; they are shown without colours.
    return undefined;
  }
}

function appendTokens(lines: TokenSegment[][], tokens: TokenStream, types: readonly string[]): void {
  if (typeof tokens === 'string') {
    for (const [index, text] of tokens.split('\n').entries()) {
      if (index > 0) lines.push([]);
      if (text) lines.at(-1)!.push({ text, types });
    }
  } else if (Array.isArray(tokens)) {
    for (const token of tokens) appendTokens(lines, token, types);
  } else {
    appendTokens(lines, tokens.content, types.concat(tokens.type, tokens.alias ?? []));
  }
}
