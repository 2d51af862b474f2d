export interface JsonLine {
  lineNumber: number;
  text: string;
  depth: number;
  /** For a line that opens an object or a list: the index of the line that closes it. */
  closeLine?: number;
  /** The opening and the closing line in one, shown while the line is collapsed. */
  collapsedText?: string;
}

export interface JsonFoldModel {
  /** The document as it stands in the file. */
  source: string;
  lines: readonly JsonLine[];
  /** Indexes of the lines that start collapsed. */
  defaultCollapsed: ReadonlySet<number>;
}

export const DEFAULT_COLLAPSE_DEPTH = 4;

const MAX_PRINTED_LENGTH = 1_000_000;
const INDENT = '  ';

/** A string, an empty container, a punctuation mark, or a literal. An unclosed string matches too, in one pass. */
const TOKEN = /"[^"\\]*(?:\\.[^"\\]*)*"?|\{\s*\}|\[\s*\]|[{}[\],:]|[^\s"{}[\],:]+/gs;

/** Returns nothing for a text that isn't one JSON document, or that prints longer than the cap. */
export function buildJsonFoldModel(
  text: string,
  collapseDepth = DEFAULT_COLLAPSE_DEPTH,
): JsonFoldModel | undefined {
  const printed = prettyPrintJson(text);
  if (printed === undefined) return undefined;
  const lines: JsonLine[] = [];
  const defaultCollapsed = new Set<number>();
  const open: JsonLine[] = [];
  for (const [index, lineText] of printed.split('\n').entries()) {
    const content = lineText.trimStart();
    const opener = /^[}\]],?$/.test(content) ? open.pop() : undefined;
    const line: JsonLine = { lineNumber: index + 1, text: lineText, depth: open.length };
    lines.push(line);
    if (opener) {
      opener.closeLine = index;
      opener.collapsedText = `${opener.text} … ${content}`;
    } else if (content.endsWith('{') || content.endsWith('[')) {
      if (line.depth >= collapseDepth) defaultCollapsed.add(index);
      open.push(line);
    }
  }
  return { source: text, lines, defaultCollapsed };
}

/** Indents the text token by token, so that big numbers, escapes and repeated keys stay as they are written. */
export function prettyPrintJson(text: string): string | undefined {
  if (isSurelyOverCap(text)) return undefined;
  let output = '';
  let depth = 0;
  const newLine = () => `\n${INDENT.repeat(Math.max(depth, 0))}`;
  for (const [token] of text.matchAll(TOKEN)) {
    if (token === '{' || token === '[') {
      depth += 1;
      output += token + newLine();
    } else if (token === '}' || token === ']') {
      depth -= 1;
      output += newLine() + token;
    } else if (token === ',') {
      output += token + newLine();
    } else if (token === ':') {
      output += ': ';
    } else {
      const isEmptyContainer = token[0] === '{' || token[0] === '[';
      output += isEmptyContainer ? token.replace(/\s+/, '') : token;
    }
    if (output.length > MAX_PRINTED_LENGTH) return undefined;
  }
  return output === '' || isJson(text) ? output : undefined;
}

/** Leaves out what lies inside a collapsed line, and that line's closing line. */
export function visibleJsonLines({ lines }: JsonFoldModel, collapsed: ReadonlySet<number>): JsonLine[] {
  let hiddenUntil = -1;
  return lines.filter((line, index) => {
    if (index <= hiddenUntil) return false;
    if (collapsed.has(index)) hiddenUntil = line.closeLine ?? index;
    return true;
  });
}

/** Opens whatever hides the line at `index`. */
export function revealJsonLine(
  { lines }: JsonFoldModel,
  collapsed: ReadonlySet<number>,
  index: number,
): ReadonlySet<number> {
  const hides = (opener: number) => opener < index && index <= (lines[opener]!.closeLine ?? opener);
  return new Set([...collapsed].filter((opener) => !hides(opener)));
}

/** Adds up a lower bound of the printed length, which is many times faster than printing a large text in vain. */
function isSurelyOverCap(text: string): boolean {
  let length = 0;
  let depth = 0;
  let inString = false;
  for (let index = 0; index < text.length && length <= MAX_PRINTED_LENGTH; index += 1) {
    const character = text[index]!;
    if (inString || character > ' ') length += 1;
    if (character === '"') inString = !inString;
    else if (inString) index += character === '\\' ? 1 : 0;
    else if (character === '{' || character === '[') depth += 1;
    else if (character === '}' || character === ']') depth -= 1;
    else if (character === ',') length += 1 + depth * INDENT.length;
  }
  return length > MAX_PRINTED_LENGTH;
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}
