/*
 * Turns a parsed HTML tree into React nodes, handing known constructs to the caller's slots and
 * the rest to plain elements. Control alternates between two levels: the sibling loop gathers code
 * blocks into groups and passes other elements on one by one, and each of those renders its own
 * children through the same loop. The shared context carries the slots, the callbacks and a cache
 * of finished React elements by tree node. A cached element is reused while its node object and
 * its key stay the same.
 */
import { parseJson } from '@shared/untyped-input';
import type { Element, RootContent } from 'hast';
import { createElement, Fragment, type ReactNode } from 'react';
import { followForeignLink, resolveLinkPolicy } from '../elements/link-behaviour';
import { readSlotPlaceholder } from '../pipeline/inserted-elements';
import { isAllowedHref } from '../pipeline/link-protocols';
import type { LinkProps } from '../slot-types';
import { elementProps } from './element-props';
import { type CodeBlockInfo, classesOf, codeBlockInfo, serializeHtmlTree, textContent } from './html-tree';
import { renderCodeGroup } from './render-code-group';
import { renderSlot, type TreeContext } from './render-slot';
import { TAIL_MARKER_TAG } from './tail-markers';

const CONTAINER_SLOTS = new Map<string, 'Header' | 'Emphasis' | 'Strong' | 'Blockquote' | 'List'>([
  ...['h1', 'h2', 'h3', 'h4', 'h5', 'h6'].map((tag) => [tag, 'Header'] as const),
  ['em', 'Emphasis'],
  ['strong', 'Strong'],
  ['blockquote', 'Blockquote'],
  ['ul', 'List'],
  ['ol', 'List'],
]);
const VOID_TAGS = new Set('area base br col embed hr img input link meta param source track wbr'.split(' '));

/** Renders sibling nodes. Elements are keyed by their number, so their state survives while the text grows. */
export function renderMarkdownChildren(
  nodes: readonly RootContent[],
  context: TreeContext,
  parents: readonly Element[],
): ReactNode[] {
  const children: ReactNode[] = [];
  let elementCount = 0;
  for (let index = 0; index < nodes.length; index++) {
    const node = nodes[index]!;
    if (node.type === 'text') children.push(node.value);
    if (node.type !== 'element') continue;
    // Text nodes take no number: for text, p, text, ul the keys are 0 and 1.
    const key = String(elementCount++);
    let element = context.rendered.get(node);
    // Reusing the same React element lets React skip its subtree. A node that has moved among its
    // siblings needs a new key, so it is rendered again.
    if (element?.key !== key) {
      const group = codeGroupAt(nodes, index, context);
      const content = group.length
        ? renderCodeGroup(group, context, parents)
        : renderElement(node, context, parents);
      element = <Fragment key={key}>{content}</Fragment>;
      // A group of three at index 4 moves the index to 6, and the loop goes on at 7. It isn't
      // cached because a cache hit steps over one node only, so the other members would be shown a
      // second time.
      if (group.length > 1) index += group.length - 1;
      else context.rendered.set(node, element);
    }
    children.push(element);
  }
  return children;
}

/**
 * Collects the run of code blocks that begins at `start`. An empty result sends the caller to
 * `renderElement`: the node isn't a code block, or it is math or a diagram with its own slot.
 * Without a Mermaid slot, a diagram counts as ordinary code. When `adjacentCodeAsGroup` is false
 * the loop body runs once, so a block still goes through the group renderer, but alone.
 */
function codeGroupAt(nodes: readonly RootContent[], start: number, context: TreeContext): CodeBlockInfo[] {
  const group: CodeBlockInfo[] = [];
  do {
    const info = codeBlockInfo(nodes[start + group.length]);
    if (!info || info.kind === 'math' || (info.kind === 'mermaid' && context.slots.Mermaid)) break;
    group.push(info);
  } while (context.adjacentCodeAsGroup !== false);
  return group;
}

function renderElement(node: Element, context: TreeContext, parents: readonly Element[]): ReactNode {
  const { tagName, properties } = node;
  const { eventCallbacks: events = {} } = context;
  const place = { parents, raw: node };

  const info = codeBlockInfo(node);
  if (info?.kind === 'math') return renderSlot(context, 'Tex', { tex: info.code, mode: 'display', ...place });
  // Only diagrams with a Mermaid slot get here, since `codeGroupAt` has already claimed the other
  // code blocks.
  if (info) return renderDiagram(info, node, context, parents);
  if (
    tagName === 'code' &&
    classesOf(node).some((name) => name === 'math-inline' || name === 'language-math')
  ) {
    const mode = classesOf(node).includes('math-display') ? 'display' : 'inline';
    return renderSlot(context, 'Tex', { tex: textContent(node), mode, ...place });
  }
  const placeholder = readSlotPlaceholder(node);
  // An index without an inserted element falls through, and the placeholder is then rendered like
  // any other tag.
  const inserted = placeholder && context.insertedElements?.[placeholder.index];
  if (inserted) return inserted.render(placeholder.text);

  // The node joins the ancestors of its children but not its own `parents`: for an em in a p in a
  // blockquote, `place.parents` is the p, then the blockquote.
  const children = renderMarkdownChildren(node.children, context, [node, ...parents]);
  const container = CONTAINER_SLOTS.get(tagName);
  if (container) return renderSlot(context, container, { node, children, ...place });
  switch (tagName) {
    case TAIL_MARKER_TAG:
      return properties.dataKind === 'ellipsis' ? '...' : renderSlot(context, 'Indicator', place);
    case 'data-inline':
    case 'data-block':
      return renderDataSlot(node, children, context);
    case 'br':
      return renderSlot(context, 'BreakLine', place);
    case 'a':
      return renderSlot(context, 'Link', {
        ...linkProps(properties.href?.toString(), context),
        title: properties.title?.toString(),
        children,
        ...place,
      });
    // An empty alt text in the tree still wins over the one in `imageOptions`, as only a missing
    // one is replaced.
    case 'img':
      return renderSlot(context, 'Image', {
        src: properties.src?.toString() ?? null,
        imageOptions: {
          ...context.imageOptions,
          alt: properties.alt?.toString() ?? context.imageOptions?.alt,
        },
        onImageClick: events.onImageClick,
        onImageRender: events.onImageRender,
        ...place,
      });
    case 'p':
      return renderSlot(context, 'Paragraph', {
        forceBrInterSpacing: context.forceBrInterSpacing,
        children,
        ...place,
      });
    case 'table':
      return renderSlot(context, 'Table', { children: <table>{children}</table>, ...place });
    default:
      return renderPlainElement(node, children, context, parents);
  }
}

function renderDiagram(
  { code, meta, streamStatus }: CodeBlockInfo,
  raw: Element,
  context: TreeContext,
  parents: readonly Element[],
): ReactNode {
  const { eventCallbacks: events = {} } = context;
  return renderSlot(context, 'Mermaid', {
    code,
    meta,
    streamStatus,
    options: context.mermaidOptions,
    onCopyCode: events.onCopyCodeBlock,
    onRenderTypeChange: events.onMermaidRenderTypeChange,
    onDownload: events.onMermaidDownload,
    onRenderError: events.onMermaidRenderError,
    // Links inside a diagram get the same policy and protocol check as links in the text.
    onFollowLink: (event, href) => followForeignLink(event, linkProps(href, context)),
    parents,
    raw,
  });
}

/**
 * The protocol check applies to `href` alone. Under a policy with `callback`, a link with a
 * disallowed protocol arrives with `href` undefined and `originalHref` set to the address as
 * written.
 */
function linkProps(href: string | undefined, context: TreeContext): LinkProps {
  const { allowedLinkProtocols, eventCallbacks: events = {} } = context;
  const policy = href ? resolveLinkPolicy(context.linkPolicy, href) : {};
  return {
    href: isAllowedHref(href, allowedLinkProtocols) ? href : undefined,
    originalHref: policy.callback ? href : undefined,
    type: 'markdown',
    linkPolicy: policy,
    allowedLinkProtocols,
    onLinkClick: policy.callback ? events.onLinkClick : undefined,
    onSendMessage: events.onSendMessage,
    onLinkRender: events.onLinkRender,
  };
}

function renderDataSlot(
  { tagName, properties }: Element,
  children: ReactNode,
  context: TreeContext,
): ReactNode {
  const alt = properties.alt?.toString();
  const display = tagName === 'data-inline' ? 'inline' : 'block';
  const type = properties.type?.toString() ?? '';
  // A null or undefined result falls back to the alt text, then to the children. An empty alt text
  // counts as present and shows nothing. Without the callback, the value isn't even parsed.
  return (
    context.renderDataSlot?.({ display, type, value: parseJson(String(properties.value)), alt, children }) ??
    alt ??
    children
  );
}

function renderPlainElement(
  node: Element,
  children: ReactNode[],
  context: TreeContext,
  parents: readonly Element[],
): ReactNode {
  const { tagName } = node;
  const props = elementProps(node.properties);
  if (context.renderRawHtml || context.renderHtml) {
    const input = {
      tagName,
      props,
      node,
      currentHTML: serializeHtmlTree([node]),
      childrenHTML: serializeHtmlTree(node.children),
    };
    // Nodes come through here one at a time, so adjacent code blocks don't form a group.
    const renderRest = (other: RootContent) => renderMarkdownChildren([other], context, [node, ...parents]);
    const custom =
      context.renderRawHtml?.({ ...input, parents, renderRest }) ??
      context.renderHtml?.({ ...input, children });
    // An answer of `false` or an empty string is kept and hides the element; only null and
    // undefined lead to the default.
    if (custom !== undefined && custom !== null) return custom;
  }
  // React throws when a void element is given children, even an empty array.
  return VOID_TAGS.has(tagName) ? createElement(tagName, props) : createElement(tagName, props, children);
}
