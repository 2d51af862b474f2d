import type { Definition, Nodes, Paragraph } from 'mdast';
import { rangeOf, type SourceRange, walkMarkdown } from './markdown-body';

export type Definitions = ReadonlyMap<string, Definition>;

interface Markup extends SourceRange {
  /** The node's type, URL and title. Equal words with another link target are another passage. */
  identity: string;
}

/** A paragraph's source as one line. */
export interface FlatParagraph {
  value: string;
  /** The source offset of each character of `value`. */
  offsets: number[];
  markup: Markup[];
}

interface Replacement extends SourceRange {
  text: '' | ' ';
}

const CJK = '[\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\u3000-\\u303f\\uff00-\\uffef]';
const ENDS_WITH_CJK = new RegExp(`${CJK}$`, 'u');
const STARTS_WITH_CJK = new RegExp(`^${CJK}`, 'u');

/** Joins the lines of a paragraph as a reader sees them. Returns nothing for a paragraph with HTML. */
export function flattenParagraph(
  source: string,
  paragraph: Paragraph,
  quoteDepth: number,
  definitions: Definitions,
): FlatParagraph | undefined {
  const markup: Markup[] = [];
  const replacements: Replacement[] = [];
  for (const { node } of walkMarkdown(paragraph)) {
    if (node === paragraph) continue;
    if (node.type === 'html') return undefined;
    if (node.type === 'text' || node.type === 'inlineCode') {
      replacements.push(...lineBreakReplacements(source, node, quoteDepth));
    }
    if (node.type !== 'text') markup.push({ ...rangeOf(node), identity: identityOf(node, definitions) });
  }
  return { ...applyReplacements(source, rangeOf(paragraph), replacements), markup };
}

function lineBreakReplacements(source: string, node: Nodes, quoteDepth: number): Replacement[] {
  const { start: nodeStart, end: nodeEnd } = rangeOf(node);
  const isText = node.type === 'text';
  const blanks = isText ? '[ \\t]*' : '';
  const region = new RegExp(`${blanks}(?:\\r\\n|\\r|\\n)(?: {0,3}>[ \\t]?){0,${quoteDepth}}${blanks}`, 'g');
  const replacements: Replacement[] = [];
  // A text node that ends with the break doesn't include the next line's quote markers, so match on the source.
  const lineEnd = source.slice(nodeEnd).search(/[\r\n]|$/) + nodeEnd;
  for (const match of source.slice(nodeStart, lineEnd).matchAll(region)) {
    const start = nodeStart + match.index;
    const end = start + match[0].length;
    const isBetweenCjk =
      ENDS_WITH_CJK.test(source.slice(Math.max(0, start - 2), start)) &&
      STARTS_WITH_CJK.test(source.slice(end, end + 2));
    replacements.push({ start, end, text: isText && isBetweenCjk ? '' : ' ' });
  }
  return replacements;
}

function identityOf(node: Nodes, definitions: Definitions): string {
  const isReference = node.type === 'linkReference' || node.type === 'imageReference';
  const target = isReference ? definitions.get(node.identifier) : 'url' in node ? node : undefined;
  return JSON.stringify([node.type, target?.url, target?.title]);
}

function applyReplacements(source: string, paragraph: SourceRange, replacements: Replacement[]) {
  let value = '';
  const offsets: number[] = [];
  let position = paragraph.start;
  const copyUpTo = (end: number) => {
    value += source.slice(position, end);
    for (; position < end; position++) offsets.push(position);
  };
  for (const { start, end, text } of replacements) {
    copyUpTo(start);
    value += text;
    if (text) offsets.push(start);
    position = end;
  }
  copyUpTo(paragraph.end);
  return { value, offsets };
}
