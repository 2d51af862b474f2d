import type { Nodes, Root } from 'mdast';

export const MarkdownNodeType = {
  Thematic: 'thematic',
  Heading: 'heading',
  CodeBlock: 'code_block',
  Html: 'html',
  LinkDefRef: 'link_def_ref',
  Paragraph: 'paragraph',
  Table: 'table',
  BlockQuote: 'block_quote',
  List: 'list',
  ListItem: 'list_item',
  InlineCode: 'inline_code',
  Emphasis: 'emphasis',
  Strong: 'strong',
  Link: 'link',
  Image: 'image',
  StrikeThrough: 'strike_through',
  Text: 'text',
  MathBlock: 'math_block',
  InlineMath: 'inline_math',
  Empty: 'empty',
  Unknown: 'unknown',
} as const;
export type MarkdownNodeType = (typeof MarkdownNodeType)[keyof typeof MarkdownNodeType];

/** Describes the step from one rendered tree to the next. */
export interface HopInfo {
  ast: Root;
  prevAst: Root | undefined;
  renderedText: string;
  prevRenderedText: string;
  endNodeType: MarkdownNodeType;
  prevEndNodeType: MarkdownNodeType;
}

const NODE_TYPES: Partial<Record<Nodes['type'], MarkdownNodeType>> = {
  thematicBreak: 'thematic',
  heading: 'heading',
  code: 'code_block',
  html: 'html',
  linkReference: 'link_def_ref',
  paragraph: 'paragraph',
  table: 'table',
  blockquote: 'block_quote',
  list: 'list',
  listItem: 'list_item',
  inlineCode: 'inline_code',
  emphasis: 'emphasis',
  strong: 'strong',
  link: 'link',
  image: 'image',
  delete: 'strike_through',
  text: 'text',
  math: 'math_block',
  inlineMath: 'inline_math',
};

export function endNodeType(tree: Nodes | undefined): MarkdownNodeType {
  return tree ? (NODE_TYPES[lastLeaf(tree).type] ?? MarkdownNodeType.Unknown) : MarkdownNodeType.Empty;
}

function lastLeaf(node: Nodes): Nodes {
  const last = 'children' in node ? node.children.at(-1) : undefined;
  return last ? lastLeaf(last) : node;
}
