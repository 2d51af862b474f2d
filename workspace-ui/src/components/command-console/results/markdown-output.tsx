/*
 * Parses text into a markdown tree, converts that to an HTML tree and renders it as React
 * elements. HANDLERS shape nodes during the conversion, and COMPONENTS replace elements during the
 * rendering. Between the two, markLinkableText changes the tree in place, so it has to run before
 * toJsxRuntime for the `span` component to have anything to match.
 */
import './markdown-output.css';
import { GFM, parseMarkdown } from '@agent-ui/chat/markdown/parse-markdown';
import { PARSE_LIMIT_MS } from '@agent-ui/chat/markdown/pipeline/time-limit';
import type { Element, Nodes } from 'hast';
import { type Components, type ExtraProps, toJsxRuntime } from 'hast-util-to-jsx-runtime';
import { type Handlers, toHast } from 'mdast-util-to-hast';
import { type ComponentProps, useMemo } from 'react';
import { Fragment, jsx, jsxs } from 'react/jsx-runtime';
import { ConsoleUriLink } from '../links/console-uri-link';
import { LinkedText } from '../links/linked-text';
import { CodeOutputBlock } from './code-output-block';

// A single tilde is common in paths such as `halvet://~/notes`.
const EXTENSIONS = GFM.map((name) => (name === 'strikethrough' ? 'doubleTildeStrikethrough' : name));

const HANDLERS: Handlers = {
  // A text node is escaped when rendered, so `<b>` appears as typed, and markLinkableText can
  // still find an address in it.
  html: (_, { value }) => ({ type: 'text', value }),
  // The default handler percent-encodes the address, but the server lists URIs unencoded.
  link: (state, node) => ({
    type: 'element',
    tagName: 'a',
    properties: { href: node.url, title: node.title },
    children: state.all(node),
  }),
};

const COMPONENTS: Partial<Components> = {
  a: MarkdownLink,
  // Only http and https images are loaded. For another source, or none, the alt text stands in.
  img: ({ src, alt }: ComponentProps<'img'>) =>
    /^https?:\/\//i.test(String(src)) ? <img src={src} alt={alt} referrerPolicy="no-referrer" /> : alt,
  // The conversion ends a code block with a line break of its own. Just that one is removed, so
  // blank lines at the end of the source stay.
  pre: ({ node }: ExtraProps) => <CodeOutputBlock text={textOf(node).replace(/\n$/, '')} />,
  table: ({ children }: ComponentProps<'table'>) => (
    <div className="kx-command-console__table-frame">
      <table>{children}</table>
    </div>
  ),
  // Reads the text and the `literal` mark from the tree node, which is there only because
  // `passNode` is set below.
  span: ({ node }: ExtraProps) => (
    <LinkedText text={textOf(node)} mode={node?.properties.literal ? 'literal' : 'prose'} />
  ),
};

/** Markdown with the console's links and code blocks. Raw HTML is shown as text, as is what the parser gives up on. */
export function MarkdownOutput({ text }: { text: string }) {
  const content = useMemo(() => {
    try {
      const tree = toHast(parseMarkdown(text, EXTENSIONS, PARSE_LIMIT_MS), { handlers: HANDLERS });
      markLinkableText(tree);
      return toJsxRuntime(tree, { Fragment, jsx, jsxs, components: COMPONENTS, passNode: true });
    } catch (error) {
      // A call stack overflow from very deep nesting is a RangeError in V8 too, so it also ends in
      // the plain block. Other errors go on to the caller.
      if (!(error instanceof RangeError)) throw error;
      return <CodeOutputBlock text={text} />;
    }
  }, [text]);
  return <div className="kx-command-console__markdown">{content}</div>;
}

/**
 * Mail and chat addresses get a plain anchor. ConsoleUriLink receives the rest, with a missing
 * address as an empty string.
 */
function MarkdownLink({ href = '', title, children }: ComponentProps<'a'>) {
  if (/^(mailto|xmpp|ircs?):/i.test(href)) {
    return (
      <a href={href} title={title} className="kx-command-console__link" target="_blank" rel="noreferrer">
        {children}
      </a>
    );
  }
  return (
    <ConsoleUriLink uri={href} title={title}>
      {children}
    </ConsoleUriLink>
  );
}

/** Wraps each text that may hold a URI in a `span`, an element that markdown itself never produces. */
function markLinkableText(node: Nodes): void {
  const tagName = node.type === 'element' ? node.tagName : undefined;
  // A link must not contain another link, and the text of a `pre` is read by textOf, so neither is
  // entered.
  if (!('children' in node) || tagName === 'a' || tagName === 'pre') return;
  for (const [index, child] of node.children.entries()) {
    if (child.type !== 'text' || !child.value.includes('://')) markLinkableText(child);
    else
      node.children[index] = {
        type: 'element',
        tagName: 'span',
        properties: { literal: tagName === 'code' },
        children: [child],
      } satisfies Element;
  }
}

function textOf(node?: Nodes): string {
  if (node?.type === 'text') return node.value;
  return node && 'children' in node ? node.children.map(textOf).join('') : '';
}
