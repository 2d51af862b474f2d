import { isMap, parseDocument } from 'yaml';

export interface FrontMatter {
  /** The text between the two delimiter lines, with its last line break. */
  yaml: string;
  /** The offset after the closing line and its line break. */
  bodyStart: number;
}

const OPENING_LINE = /^\uFEFF?---[ \t]*(?:\r\n|\r|\n)/;
const CLOSING_LINE = /(?<=^|[\r\n])(?:---|\.\.\.)[ \t]*(?:\r\n|\r|\n|$)/;

/** Returns the YAML block at the start of a markdown text. Only a valid mapping counts as front matter. */
export function readFrontMatter(text: string): FrontMatter | undefined {
  const block = findFrontMatter(text);
  if (!block) return undefined;
  const { errors, contents } = parseDocument(block.yaml.replace(/\r\n?/g, '\n'));
  return errors.length === 0 && isMap(contents) ? block : undefined;
}

/** Returns what stands between the delimiter lines at the start of a text, whether or not it is valid YAML. */
export function findFrontMatter(text: string): FrontMatter | undefined {
  const opening = OPENING_LINE.exec(text)?.[0];
  const closing = opening && CLOSING_LINE.exec(text.slice(opening.length));
  if (!opening || !closing) return undefined;
  const yamlEnd = opening.length + closing.index;
  return { yaml: text.slice(opening.length, yamlEnd), bodyStart: yamlEnd + closing[0].length };
}

/** Turns front matter into a fenced YAML block that wraps, since a description is often one long line. */
export function frontMatterToFence(text: string): string {
  const frontMatter = readFrontMatter(text);
  if (!frontMatter) return text;
  const { yaml, bodyStart } = frontMatter;
  const longestRun = (yaml.match(/~+/g) ?? []).reduce((longest, run) => Math.max(longest, run.length), 0);
  const fence = '~'.repeat(Math.max(3, longestRun + 1));
  return `${fence}yaml wrap\n${yaml}${fence}\n\n${text.slice(bodyStart)}`;
}
