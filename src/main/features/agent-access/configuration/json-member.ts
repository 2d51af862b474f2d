/** A part of a text, from `start` up to `end`. */
interface Span {
  start: number;
  end: number;
}

interface ObjectText {
  /** The value of each member. */
  values: ReadonlyMap<string, Span>;
  lastValue?: Span;
  /** Everything between the braces. */
  content: Span;
}

/** The beginning of a string, a bracket, a separator, or a number or literal. */
const TOKEN = /["{}[\],:]|[^\s"{}[\],:]+/g;
const EMPTY_OBJECT = /^\s*\{\s*\}\s*$/;

/**
 * Sets the member at `path` in the text of a JSON object. All other text is preserved: parsing and writing it
 * again would round large numbers and change the layout of a file that people edit, too.
 */
export function withJsonMember(document: string, path: readonly string[], value: unknown): string {
  const text = EMPTY_OBJECT.test(document) ? '{\n}\n' : document;
  const layout = layoutOf(text);
  let start = text.indexOf('{');
  for (const [depth, name] of path.entries()) {
    const { values, lastValue, content } = readObject(text, start);
    const old = values.get(name);
    const below = path.slice(depth + 1);
    if (old && below.length > 0) {
      start = old.start;
      continue;
    }
    const added = below.reduceRight((inner, key) => ({ [key]: inner }), value);
    const lineBreak = layout.lineBreak + layout.indent.repeat(depth);
    const json = JSON.stringify(added, null, layout.indent).replaceAll('\n', lineBreak + layout.indent);
    if (old) return replaceSpan(text, old, json);
    const member = `${lineBreak}${layout.indent}${JSON.stringify(name)}:${layout.indent && ' '}${json}`;
    if (!lastValue) return replaceSpan(text, content, member + lineBreak);
    return replaceSpan(text, { start: lastValue.end, end: lastValue.end }, `,${member}`);
  }
  return text;
}

/** A text on one line stays on one line. */
function layoutOf(text: string): { lineBreak: string; indent: string } {
  const lineBreak = /\r?\n/.exec(text.trimEnd())?.[0] ?? '';
  return { lineBreak, indent: lineBreak && (/^[ \t]+(?=\S)/m.exec(text)?.[0] ?? '  ') };
}

/** Expects valid JSON. Of members with the same name the last one counts, as for `JSON.parse`. */
function readObject(text: string, start: number): ObjectText {
  const values = new Map<string, Span>();
  let name: string | undefined;
  let value: Span | undefined;
  let lastValue: Span | undefined;
  let depth = 0;
  TOKEN.lastIndex = start + 1;
  for (let token = TOKEN.exec(text); token; token = TOKEN.exec(text)) {
    const [part] = token;
    if (part === '"') TOKEN.lastIndex = endOfString(text, token.index);
    const isEnd = depth === 0 && part === '}';
    if (isEnd || (depth === 0 && part === ',')) {
      if (name !== undefined && value) values.set(name, value);
      lastValue = value;
      if (isEnd) return { values, lastValue, content: { start: start + 1, end: token.index } };
      name = value = undefined;
    } else if (name === undefined) {
      name = JSON.parse(text.slice(token.index, TOKEN.lastIndex)) as string;
    } else if (depth > 0 || part !== ':') {
      value = { start: value?.start ?? token.index, end: TOKEN.lastIndex };
      if (part === '{' || part === '[') depth++;
      if (part === '}' || part === ']') depth--;
    }
  }
  throw new Error('not a JSON object');
}

/** A regular expression would overflow its stack on a string of several megabytes. */
function endOfString(text: string, start: number): number {
  let end = start;
  let isEscaped: boolean;
  do {
    end = text.indexOf('"', end + 1);
    let first = end;
    while (text[first - 1] === '\\') first--;
    isEscaped = (end - first) % 2 === 1;
  } while (isEscaped);
  return end + 1;
}

function replaceSpan(text: string, { start, end }: Span, replacement: string): string {
  return text.slice(0, start) + replacement + text.slice(end);
}
