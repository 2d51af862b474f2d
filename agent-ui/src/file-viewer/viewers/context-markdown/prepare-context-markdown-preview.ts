/*
 * Turns a markdown text into one that the renderer can show, with a map back to the destinations
 * it replaced. Line ends are unified and front matter is fenced first, then the text is parsed,
 * addresses in the tree are swapped and comment nodes are dropped. The tree is written back only
 * if one of these two steps changed it, because serialising would otherwise reformat a document
 * for nothing.
 */
import { fromHtml } from 'hast-util-from-html';
import type { Nodes } from 'mdast';
import { gfmAutolinkLiteralToMarkdown } from 'mdast-util-gfm-autolink-literal';
import { gfmFootnoteToMarkdown } from 'mdast-util-gfm-footnote';
import { gfmStrikethroughToMarkdown } from 'mdast-util-gfm-strikethrough';
import { gfmTableToMarkdown } from 'mdast-util-gfm-table';
import { gfmTaskListItemToMarkdown } from 'mdast-util-gfm-task-list-item';
import { mathToMarkdown } from 'mdast-util-math';
import { toMarkdown } from 'mdast-util-to-markdown';
import { type MarkdownExtension, parseMarkdown } from '../../../chat/markdown/parse-markdown';
import { isInlineImage, type PreparedMarkdown } from './prepared-markdown';
import { isHalvetDestination, isRelativeDestination } from './resolve-markdown-link-target';

/**
 * Returns the destination itself when it needs no placeholder, and `rewriteTags` relies on that to
 * leave a tag untouched.
 */
type Replace = (destination: string, isImage: boolean) => string;

// Formulas are parsed as such, or writing the tree back would escape their underscores and stars.
const SYNTAX: readonly MarkdownExtension[] = [
  'autolinks',
  'footnotes',
  'doubleTildeStrikethrough',
  'tables',
  'taskLists',
  'math',
];
/**
 * These match the extensions in `SYNTAX`: a node type that is parsed there needs a serialiser
 * here, or `toMarkdown` cannot write it back.
 */
const SERIALISERS = [
  gfmAutolinkLiteralToMarkdown(),
  gfmFootnoteToMarkdown(),
  gfmStrikethroughToMarkdown(),
  gfmTableToMarkdown(),
  gfmTaskListItemToMarkdown(),
  mathToMarkdown(),
];

/**
 * Without the `m` flag `^` matches just the start of the text, so a later `---` rule is not taken
 * for front matter. The optional body lets `---` follow `---` directly.
 */
const FRONT_MATTER = /^\uFEFF?---[ \t]*\n(?:(.*?)\n)??(?:---|\.\.\.)[ \t]*(?=\n|$)/s;
/**
 * Quoted values are matched whole, so the `>` in `title="a>b"` does not end the tag.
 */
const OPENING_TAG = /<(a|img)(?=[\s/>])(?:"[^"]*"|'[^']*'|[^"'<>])*>/gi;
const ATTRIBUTE = /([^\s"'<>/=]+)(\s*=\s*)("[^"]*"|'[^']*'|[^\s>]+)/g;

/** Swaps the destinations that the renderer would drop or misread for placeholders, and shows front matter as code. */
export function prepareContextMarkdownPreview(markdown: string, markdownPath?: string): PreparedMarkdown {
  const text = fenceFrontMatter(markdown.replace(/\r\n?/g, '\n'));
  const destinations = new Map<string, string>();
  const replace: Replace = (destination, isImage) => {
    const isLocal =
      isInlineImage(destination) || (markdownPath !== undefined && isRelativeDestination(destination));
    // A relative link keeps its address because it can be resolved on the click, whereas a
    // relative or inline image needs a placeholder.
    if (!isHalvetDestination(destination) && !(isImage && isLocal)) return destination;
    // The map grows with each placeholder, so the numbers 0, 1, 2 are unique, and a destination
    // used twice gets two of them.
    const placeholder = `./.quorindale-preview-resource-${destinations.size}`;
    destinations.set(placeholder, destination);
    return placeholder;
  };

  let hasDroppedComments = false;
  const rewrite = (node: Nodes): void => {
    // A definition has a `url` too and counts as an image, because an image reference may use it.
    // A link that uses it still gets its destination from the map.
    if ('url' in node) node.url = replace(node.url, node.type !== 'link');
    if (node.type === 'html') node.value = rewriteTags(node.value, replace);
    if (!('children' in node)) return;
    // Comments are removed before the descent, so tags inside them get no placeholders.
    const kept = node.children.filter((child) => !isComment(child));
    hasDroppedComments ||= kept.length < node.children.length;
    Object.assign(node, { children: kept });
    kept.forEach(rewrite);
  };
  const tree = parseMarkdown(text, SYNTAX);
  rewrite(tree);

  const isChanged = destinations.size > 0 || hasDroppedComments;
  return { content: isChanged ? toMarkdown(tree, { extensions: SERIALISERS }) : text, destinations };
}

function fenceFrontMatter(text: string): string {
  return text.replace(FRONT_MATTER, (_, body: string = '') => {
    if (!body.trim()) return '';
    // Starting at 2 gives a fence of at least three backticks. A body that contains a run of three
    // gets a fence of four, so the run can't close it.
    const longestRun = (body.match(/`+/g) ?? []).reduce((longest, run) => Math.max(longest, run.length), 2);
    const fence = '`'.repeat(longestRun + 1);
    return `${fence}yaml\n${body}\n${fence}\n\n`;
  });
}

const isComment = (node: Nodes) =>
  node.type === 'html' && node.value.replace(/<!--.*?-->/gs, '').trim() === '';

/** Changes the address of each link and image tag, and leaves the rest of the tag as it is written. */
function rewriteTags(html: string, replace: Replace): string {
  return html.replace(OPENING_TAG, (tag, tagName: string) => {
    const attribute = tagName.toLowerCase() === 'img' ? 'src' : 'href';
    // Parsing the tag decodes the value, so `a&amp;b` is judged and stored as `a&b`.
    const [element] = fromHtml(tag, { fragment: true }).children;
    const destination = element?.type === 'element' ? element.properties[attribute] : undefined;
    if (typeof destination !== 'string') return tag;
    const replacement = replace(destination, attribute === 'src');
    if (replacement === destination) return tag;
    return tag.replace(ATTRIBUTE, (assignment, name: string, equals: string) =>
      name.toLowerCase() === attribute ? `${name}${equals}"${replacement}"` : assignment,
    );
  });
}
