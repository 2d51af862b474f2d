import type { Token, TokenStream } from 'prismjs';
import { loadedHighlighter, registeredGrammar } from './highlighter';

/** A run of characters within one line, with its token types from the outermost inwards. */
export interface TokenSegment {
  text: string;
  types: readonly string[];
}

/** Markdown's patterns take time with the square of a line's length, and an embedded picture is one long line. */
const LONGEST_MARKDOWN_LINE = 10_000;

/** Returns one list of segments per line, or `undefined` if the text is empty or the grammar is not loaded. */
export function tokenizeToLines(text: string, key: string | undefined): TokenSegment[][] | undefined {
  const grammar = key && registeredGrammar(key);
  const highlighter = loadedHighlighter();
  if (!text || !grammar || !highlighter) return undefined;
  const source = text.split('\n');
  const isTooLong = (line: string) => key === 'markdown' && line.length > LONGEST_MARKDOWN_LINE;
  const readable = source.some(isTooLong)
    ? source.map((line) => (isTooLong(line) ? '' : line)).join('\n')
    : text;
  try {
    const lines: TokenSegment[][] = [[]];
    appendTokens(lines, highlighter.tokenize(readable, grammar), []);
    for (const [index, line] of source.entries())
      if (isTooLong(line)) lines[index] = [{ text: line, types: [] }];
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
    // YAML's grammar has no token for a list in brackets, which a front matter often has.
    const mayHaveList = types.includes('front-matter');
    let brackets = 0;
    for (const token of tokens) {
      if (mayHaveList && isPunctuation(token, '[')) brackets += 1;
      appendTokens(lines, token, brackets > 0 ? [...types, 'flow-sequence'] : types);
      if (brackets > 0 && isPunctuation(token, ']')) brackets -= 1;
    }
  } else {
    appendTokens(lines, tokens.content, types.concat(tokens.type, tokens.alias ?? []));
  }
}

const isPunctuation = (token: string | Token, mark: string) =>
  typeof token !== 'string' && token.type === 'punctuation' && token.content === mark;
