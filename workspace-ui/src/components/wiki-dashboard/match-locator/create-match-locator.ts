/*
 * Locates passages of text in one markdown document and reports each as unique, ambiguous or
 * missing. The document is parsed once, and the returned function reuses that work for every
 * passage. A literal search comes first. Only when it finds nothing are the passage and the
 * document's paragraphs flattened to single lines and compared, including their inline markup.
 * Searching uses offsets into the body, which are shifted to document offsets at the end.
 */
import type { Definition } from 'mdast';
import type { MatchLocation } from '../wiki-conflict-record';
import { type Definitions, type FlatParagraph, flattenParagraph } from './flatten-paragraph';
import {
  commentRanges,
  encloses,
  overlaps,
  parseMarkdownBody,
  rangeOf,
  type SourceRange,
  walkMarkdown,
} from './markdown-body';

/**
 * Returns a function that finds a passage in a markdown document: first literally, then across the
 * line breaks of wrapped paragraphs. Comments, link definitions and front matter are not searched.
 */
export function createMatchLocator(document: string): (matchText: string) => MatchLocation {
  const { source, bodyStart, tree } = parseMarkdownBody(document);
  const nodes = [...walkMarkdown(tree)];
  const definitions = new Map<string, Definition>();
  const excluded: SourceRange[] = [];
  for (const { node } of nodes) {
    if (node.type === 'html') excluded.push(...commentRanges(source, node));
    if (node.type !== 'definition') continue;
    excluded.push(rangeOf(node));
    // The first definition of an identifier wins, as in CommonMark. Later duplicates are still
    // excluded from the search.
    if (!definitions.has(node.identifier)) definitions.set(node.identifier, node);
  }
  const definitionSource = [...definitions.values()]
    .map(rangeOf)
    .map(({ start, end }) => source.slice(start, end))
    .join('\n\n');
  // Filled by the first search that needs it and then kept, so passages found literally never pay
  // for flattening.
  let paragraphs: FlatParagraph[] | undefined;

  // A hit that merely touches an excluded range is dropped too.
  const findLiterally = (matchText: string) =>
    occurrences(source, matchText).filter((range) => !excluded.some((other) => overlaps(range, other)));

  const findByStructure = (matchText: string) => {
    const wanted = flattenMatchText(matchText, definitionSource, definitions);
    if (!wanted?.value) return [];
    paragraphs ??= nodes.flatMap(({ node, depth }) =>
      node.type === 'paragraph' ? (flattenParagraph(source, node, depth, definitions) ?? []) : [],
    );
    // Covers the whole match text, so all of its inline markup has to reappear in a candidate.
    const structure = structureOf(wanted, { start: 0, end: matchText.length });
    return paragraphs.flatMap((paragraph) => findInParagraph(paragraph, wanted.value, structure));
  };

  return (matchText) => {
    if (!matchText) return { status: 'missing' };
    const literal = findLiterally(matchText);
    // A second hit is enough to call the passage ambiguous, so further ones are ignored.
    const [found, another] = literal.length ? literal : findByStructure(matchText);
    if (!found) return { status: 'missing' };
    if (another) return { status: 'ambiguous' };
    const start = found.start + bodyStart;
    const line = document.slice(0, start).split(/\r\n|\r|\n/).length;
    return { status: 'unique', start, end: found.end + bodyStart, line };
  };
}

/** Includes occurrences that overlap each other. */
function occurrences(text: string, needle: string): SourceRange[] {
  const found: SourceRange[] = [];
  // Moving on by one finds 'aa' in 'aaa' at 0 and 1. The needle must not be empty, or the loop
  // would never end; both callers rule that out.
  for (let start = text.indexOf(needle); start >= 0; start = text.indexOf(needle, start + 1)) {
    found.push({ start, end: start + needle.length });
  }
  return found;
}

/** The document's definitions are appended so that reference links in the match text resolve. */
function flattenMatchText(matchText: string, definitionSource: string, definitions: Definitions) {
  const { source, tree } = parseMarkdownBody(`${matchText}\n\n${definitionSource}`);
  const [first, ...rest] = tree.children;
  // Only a single paragraph can be compared. Anything after it must be a definition, so a match
  // text of two paragraphs or a heading gives undefined.
  if (first?.type !== 'paragraph' || rest.some((node) => node.type !== 'definition')) return undefined;
  return flattenParagraph(source, first, 0, definitions);
}

function findInParagraph(paragraph: FlatParagraph, value: string, structure: string): SourceRange[] {
  // A candidate must contain each piece of markup that it touches in full. Half a link is
  // rejected, and so are words inside a link's label.
  const cutsMarkup = (range: SourceRange) =>
    paragraph.markup.some((markup) => overlaps(markup, range) && !encloses(range, markup));
  // The end is taken from the last matched character, since `offsets` has no entry past the end.
  // For '> one\n> two' the value 'one two' has the offsets 2, 3, 4, 5, 8, 9, 10, so the range is 2
  // to 11.
  return occurrences(paragraph.value, value)
    .map(({ start, end }) => ({ start: paragraph.offsets[start]!, end: paragraph.offsets[end - 1]! + 1 }))
    .filter((range) => !cutsMarkup(range) && structureOf(paragraph, range) === structure);
}

/**
 * Lists the identities of the enclosed markup in document order, so the same words with another
 * link target compare as different.
 */
function structureOf({ markup }: FlatParagraph, range: SourceRange): string {
  return markup
    .filter((piece) => encloses(range, piece))
    .map(({ identity }) => identity)
    .join();
}
