import type { Element, ElementContent, RootContent as HtmlNode } from 'hast';
import type { Code, List, ListItem, RootContent, Table, TableRow } from 'mdast';
import { mentionedLabels } from './definitions';
import { rawHtmlOf } from './html-converter';
import type { LineStart } from './parse-range';
import { lineStart, nextLineStart } from './source/fence-scanner';
import { startOf } from './tree/walk-tree';

/**
 * The finished middle of a code block, list or table that is still growing. The parser sees only the
 * block's beginning and its last lines; the middle is put back in afterwards.
 */
export interface LongBlock {
  type: 'code' | 'list' | 'table';
  start: number;
  from: LineStart;
  to: LineStart;
  /** The middle stays valid as long as the text up to here doesn't change. */
  seenTo: number;
  mentions: ReadonlySet<string>;
  loose: boolean;
  /** The items or rows of the middle, and their HTML. */
  parts: (ListItem | TableRow)[];
  html: ElementContent[];
}

export interface Converted {
  nodes: RootContent[];
  html: HtmlNode[];
}

/** Shorter blocks are cheap enough to parse whole. */
const MIN_LENGTH = 200;

/** Completes the block in freshly parsed nodes. Returns false when its middle no longer fits. */
export function restoreSyntax(block: LongBlock, nodes: RootContent[], source: string): boolean {
  const node = findNode(block, nodes);
  if (node?.type === 'code') {
    const split = block.from.offset - nextLineStart(source, block.start);
    const middle = source.slice(block.from.offset, block.to.offset);
    node.value = node.value.slice(0, split) + middle + node.value.slice(split);
  }
  if (node?.type !== 'list') return node !== undefined;
  node.spread ||= block.loose;
  return isLoose(node) === block.loose;
}

/**
 * Puts the remembered items or rows back, once the rest has been through plug-ins and conversion.
 * Returns false when the block isn't among the nodes, or when raw HTML has torn it apart.
 */
export function restoreParts(block: LongBlock, { nodes, html }: Converted): boolean {
  const node = findNode(block, nodes);
  if (!node || node.type === 'code') return node !== undefined;
  const head = headLength(node);
  const children: (ListItem | TableRow)[] = node.children;
  Object.assign(node, { children: [...children.slice(0, head), ...block.parts, ...children.slice(head)] });
  const container = findContainer(node, html);
  if (!container) return false;
  const split = container.children.findIndex(isElement) + 1;
  container.children = [
    ...container.children.slice(0, split),
    ...block.html,
    ...container.children.slice(split),
  ];
  return true;
}

/** Returns the finished middle of the last block, if that block is long and has one. */
export function findLongBlock(tail: Converted, source: string, end: number): LongBlock | undefined {
  const node = tail.nodes.at(-1);
  if (node?.position?.start.column !== 1 || end - startOf(node) < MIN_LENGTH) return undefined;
  if (node.type === 'code') return codeMiddle(node, source);
  if (node.type !== 'list' && node.type !== 'table') return undefined;
  const container = findContainer(node, tail.html);
  return container && !rawHtmlOf(tail.nodes) ? partsMiddle(node, container, source, end) : undefined;
}

function codeMiddle(node: Code, source: string): LongBlock | undefined {
  const start = startOf(node);
  const content = nextLineStart(source, start);
  if (!/^(?:```|~~~)/.test(source.slice(start, content)) || !source.startsWith(node.value, content))
    return undefined;
  // The parser keeps the first line and the last complete one, so that it treats both ends as usual.
  const from = nextLineStart(source, content);
  const seenTo = lineStart(source, content + node.value.length);
  const to = lineStart(source, seenTo - 1);
  if (to <= from) return undefined;
  const line = node.position!.start.line + 2;
  return {
    type: 'code',
    start,
    from: { offset: from, line },
    to: { offset: to, line: line + source.slice(from, to).split('\n').length - 1 },
    seenTo,
    mentions: new Set(),
    loose: false,
    parts: [],
    html: [],
  };
}

function partsMiddle(
  node: List | Table,
  container: Element,
  source: string,
  end: number,
): LongBlock | undefined {
  const head = headLength(node);
  const all: (ListItem | TableRow)[] = node.children;
  // A part whose first line is incomplete may still turn out to be something else.
  const resume = all.findLastIndex((part) => {
    const lineEnd = source.indexOf('\n', startOf(part));
    return part.position?.start.column === 1 && lineEnd >= 0 && lineEnd < end;
  });
  const elements = container.children.filter(isElement);
  if (resume <= head || !all[head]!.position || elements.length !== all.length - head + 1) return undefined;
  const loose = node.type === 'list' && isLoose(node);
  if (node.type === 'list' && loose !== isLooseBefore(node, resume)) return undefined;

  const [from, to] = [all[head]!, all[resume]!].map((part) => ({
    offset: lineStart(source, startOf(part)),
    line: part.position!.start.line,
  })) as [LineStart, LineStart];
  const after = (element: Element) => container.children.indexOf(element) + 1;
  return {
    type: node.type,
    start: startOf(node),
    from,
    to,
    seenTo: nextLineStart(source, to.offset),
    mentions: mentionedLabels(source.slice(from.offset, to.offset)),
    loose,
    parts: all.slice(head, resume),
    html: container.children.slice(after(elements[0]!), after(elements[resume - head]!)),
  };
}

function findNode({ type, start }: LongBlock, nodes: RootContent[]): Code | List | Table | undefined {
  return nodes.find((node): node is Code | List | Table => node.type === type && startOf(node) === start);
}

/** Returns the `ul`, `ol` or `tbody` that holds the HTML of the node's parts. */
function findContainer(node: List | Table, html: HtmlNode[]): Element | undefined {
  const element = html.filter(isElement).find(({ position }) => position?.start.offset === startOf(node));
  if (node.type === 'list') return element;
  return element?.children.filter(isElement).find(({ tagName }) => tagName === 'tbody');
}

/** The parser always sees a list's first item, and a table's header and first row. */
function headLength(node: List | Table): number {
  return node.type === 'list' ? 1 : 2;
}

function isLoose(list: List): boolean {
  return Boolean(list.spread) || list.children.some((item) => item.spread);
}

/** Whether the list is loose whatever becomes of the items from `index` on. */
function isLooseBefore({ children }: List, index: number): boolean {
  return children.slice(0, index).some(({ spread, position }, at) => {
    const nextLine = children[at + 1]!.position?.start.line ?? 0;
    return spread || (position !== undefined && nextLine > position.end.line + 1);
  });
}

function isElement(node: HtmlNode): node is Element {
  return node.type === 'element';
}
