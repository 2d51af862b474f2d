/*
 * Links the resource URIs in a Markdown tree and reads them back from link targets. The plugin's
 * modifier walks the tree in place: it rewrites the targets of links and definitions, and replaces
 * text nodes by a mix of text and link nodes. A target is the prefix plus the percent-encoded URI,
 * which parseHalvetLink undoes, so encoding and parsing must change together.
 */
import type { MarkdownTreePlugin } from '@agent-ui/chat/markdown/pipeline/plugin-types';
import { findAddresses, isOneAddress } from '@ui-base/resource-uri/find-addresses';
import { isHalvetUri, validResourceUri } from '@ui-base/resource-uri/halvet-uri';
import type { Link, Nodes, RootContent, Text } from 'mdast';

/** The renderer drops unknown schemes, so a resource URI passes through it as a fragment. */
const LINK_PREFIX = '#halvet-uri=';
/**
 * Links and definitions still get their own target rewritten before this set ends the walk.
 * Stopping there keeps a link from being nested in another link.
 */
const OPAQUE_NODES = new Set(['link', 'linkReference', 'definition', 'code', 'html']);

export interface TextPiece {
  start: number;
  text: string;
  isUri: boolean;
}

/** Returns the resource URI that a link target stands for. */
export function parseHalvetLink(target: string): string | undefined {
  try {
    const uri = target.startsWith(LINK_PREFIX)
      ? decodeURIComponent(target.slice(LINK_PREFIX.length))
      : target;
    return isHalvetUri(uri) ? validResourceUri(uri) : undefined;
  } catch {
    // decodeURIComponent throws on a malformed escape such as "%zz", so such a target counts as no
    // resource URI.
    return undefined;
  }
}

export const isFragmentLink = (target: string): boolean =>
  target.startsWith('#') && !target.startsWith(LINK_PREFIX);

/** Returns the target if it is an absolute web, mail or phone address. */
export function safeExternalHref(target: string): string | undefined {
  return /^(https?:\/\/|mailto:|tel:)/i.test(target) && URL.canParse(target) ? target : undefined;
}

/** Cuts a text at its resource URIs. */
export function splitAtHalvetUris(text: string): TextPiece[] {
  const pieces: TextPiece[] = [];
  let position = 0;
  for (const { start, end, uri } of findAddresses(text)) {
    // The position stays where it was, so an address of another kind remains part of the plain
    // text around it.
    if (!isHalvetUri(uri)) continue;
    pieces.push(
      { start: position, text: text.slice(position, start), isUri: false },
      { start, text: uri, isUri: true },
    );
    position = end;
  }
  // In a text of 24 characters with a URI from 4 to 20, the pieces start at 0, 4 and 20. The
  // filter drops empty ones, as when the text begins or ends with a URI.
  pieces.push({ start: position, text: text.slice(position), isUri: false });
  return pieces.filter((piece) => piece.text);
}

/**
 * encodeURIComponent throws on a lone surrogate, so toWellFormed replaces it first.
 */
const encodeTarget = (uri: string): string => LINK_PREFIX + encodeURIComponent(uri.toWellFormed());
const textNode = (value: string): Text => ({ type: 'text', value });
const linkNode = (uri: string): Link => ({ type: 'link', url: encodeTarget(uri), children: [textNode(uri)] });

function linkifyHalvetUris(node: Nodes): void {
  if (node.type === 'link' || node.type === 'definition') {
    const uri = parseHalvetLink(node.url);
    // A target that already has the prefix was decoded by the parser, so a second pass doesn't
    // encode it twice.
    if (uri) node.url = encodeTarget(uri);
  }
  if (OPAQUE_NODES.has(node.type) || !('children' in node)) return;
  const parent: { children: RootContent[] } = node;
  parent.children = parent.children.flatMap(linkifyChild);
}

function linkifyChild(child: RootContent): RootContent[] {
  // Inline code becomes a link only if its whole value is one address. A command that merely
  // contains a URI stays code.
  if (child.type === 'inlineCode' && isHalvetUri(child.value) && isOneAddress(child.value))
    return [linkNode(child.value)];
  if (child.type !== 'text') {
    linkifyHalvetUris(child);
    return [child];
  }
  const pieces = splitAtHalvetUris(child.value);
  if (!pieces.some(({ isUri }) => isUri)) return [child];
  return pieces.map(({ text, isUri }) => (isUri ? linkNode(text) : textNode(text)));
}

export const halvetUriLinkifyPlugin: MarkdownTreePlugin = {
  name: 'quorindale-halvet-uri-linkify',
  config: { priority: 0 },
  modifier: linkifyHalvetUris,
};
