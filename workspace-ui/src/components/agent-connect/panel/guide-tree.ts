import { parseMarkdown } from '@agent-ui/chat/markdown/parse-markdown';
import type { Nodes } from 'hast';
import { raw } from 'hast-util-raw';
import { type Schema, sanitize } from 'hast-util-sanitize';
import type { Root } from 'mdast';
import { toHast } from 'mdast-util-to-hast';
import { visit } from 'unist-util-visit';
import { replaceKeyToken } from '../instructions/mask-api-key';

const CELL_ATTRIBUTES = ['align', 'colSpan', 'rowSpan'];

/** Everything that may remain of a guide, which can come from the documentation site. */
const agentConnectSanitizeSchema: Schema = {
  tagNames: [
    ...['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'p', 'blockquote', 'pre', 'hr', 'details', 'summary'],
    ...['a', 'b', 'br', 'code', 'del', 'em', 's', 'strong'],
    ...['ol', 'ul', 'li', 'table', 'thead', 'tbody', 'tr', 'th', 'td'],
  ],
  attributes: {
    a: ['href', 'title'],
    code: [['className', /^language-[\w-]+$/]],
    details: ['open'],
    // A key block ends a list. Without `start`, the steps after it would count from 1 again.
    ol: ['start'],
    td: CELL_ATTRIBUTES,
    th: CELL_ATTRIBUTES,
  },
  protocols: { href: ['http', 'https', 'mailto'] },
  strip: ['script', 'style'],
};

/** Parses a guide into safe HTML. The key token becomes the masked key everywhere except in code blocks. */
export function guideTree(text: string, keyToken: string, maskedKey: string): Nodes {
  const tree = parseMarkdown(text, [
    'autolinks',
    'asciiAutolinks',
    'doubleTildeStrikethrough',
    'tables',
    'taskLists',
  ]);
  maskKeyTokens(tree, keyToken, maskedKey);
  return sanitize(raw(toHast(tree, { allowDangerousHtml: true })), agentConnectSanitizeSchema);
}

function maskKeyTokens(tree: Root, keyToken: string, maskedKey: string): void {
  const escapedKey = maskedKey.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
  visit(tree, (node) => {
    if (node.type !== 'text' && node.type !== 'inlineCode' && node.type !== 'html') return;
    node.value = replaceKeyToken(node.value, keyToken, node.type === 'html' ? escapedKey : maskedKey);
  });
}
