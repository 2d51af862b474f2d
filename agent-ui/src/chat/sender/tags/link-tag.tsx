/*
 * Turns URLs into inline link chips in the editor, both while the user types and when content is
 * pasted. White space typed after a URL, or a pasted slice that holds one, leads to `createLink`,
 * which stores the URL and the key of the first matching parser on a new node. The view looks that
 * parser up again and lets it draw the chip, or falls back to a button that opens the URL in a new
 * tab. The plugin calls `getConfigs` for each input, so a changed configuration applies without
 * rebuilding the extension.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Fragment, type Node, type NodeType, Slice } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import { NodeViewWrapper } from '@tiptap/react';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { LinkIcon } from '../sender-icons';
import { findLinkParser, findUrls, linkParsers, linkTagLabel, safeHttpUrl } from './link-urls';
import type { LinkTagParser, TagConfigs } from './tag-config';
import { createTagNode, textAttribute } from './tag-node';

export function createLinkTagExtension(getConfigs: () => TagConfigs) {
  return createTagNode({
    name: 'linkTagSlot',
    element: 'linkTag-slot',
    attributes: {
      src: textAttribute('src', 'data-src'),
      parserKey: textAttribute('parserKey', 'data-parser-key'),
    },
    view: ({ node: { attrs } }) => (
      <LinkTagView src={attrs.src} parserKey={attrs.parserKey} parsers={linkParsers(getConfigs())} />
    ),
  }).extend({
    addProseMirrorPlugins() {
      return [autoLinkPlugin(this.type, getConfigs)];
    },
  });
}

function autoLinkPlugin(type: NodeType, getConfigs: () => TagConfigs): Plugin {
  const createLink = (src: string) =>
    type.create({ src, parserKey: findLinkParser(linkParsers(getConfigs()), src)?.key ?? '' });

  return new Plugin({
    props: {
      handleTextInput(view, from, to, typed) {
        // Returning false leaves the input to the editor. Text must not be replaced while an input
        // method is composing, and just one typed white space character counts as the end of a
        // URL.
        if (!getConfigs().linkTagConfig || view.composing || !/^\s$/.test(typed)) return false;
        const before = view.state.doc.resolve(from).nodeBefore?.text ?? '';
        const link = findUrls(before).at(-1);
        if (!link || !/^[.:!?]*$/.test(before.slice(link.end))) return false;
        // Each character of a text node takes one document position. With the caret at 15 and 14
        // characters before it, the text starts at 1.
        const offset = from - before.length;
        // The white space goes in first because it lies behind the URL and leaves the URL's
        // positions valid. Replacing first would shrink the URL to one position and make `from`
        // and `to` stale.
        const transaction = view.state.tr
          .insertText(typed, from, to)
          .replaceWith(offset + link.start, offset + link.end, createLink(link.url));
        view.dispatch(transaction.scrollIntoView());
        return true;
      },
      transformPasted: (slice) =>
        getConfigs().linkTagConfig
          ? new Slice(replaceUrls(slice.content, createLink), slice.openStart, slice.openEnd)
          : slice,
    },
  });
}

function replaceUrls(fragment: Fragment, createLink: (src: string) => Node): Fragment {
  const nodes = fragment.content.flatMap((node) => {
    // Tags and other leaf nodes have no content to search, so they come back as plain copies.
    if (!node.text) return node.copy(replaceUrls(node.content, createLink));
    const pieces: Node[] = [];
    let position = 0;
    for (const { url, start, end } of findUrls(node.text)) {
      // ProseMirror doesn't allow empty text nodes, hence the checks here and after the loop.
      // `cut` keeps the marks of the text around a link.
      if (start > position) pieces.push(node.cut(position, start));
      pieces.push(createLink(url));
      position = end;
    }
    if (position < node.text.length) pieces.push(node.cut(position));
    return pieces;
  });
  return Fragment.fromArray(nodes);
}

function LinkTagView({
  src,
  parserKey,
  parsers,
}: {
  src: string;
  parserKey: string;
  parsers: LinkTagParser[];
}) {
  const block = useBlockClass('sender-rich-text-area-extension--link-tag-slot');
  // The stored key can be empty or name a parser that is no longer configured. The URL is then
  // matched afresh.
  const parser = parsers.find(({ key }) => key === parserKey) ?? findLinkParser(parsers, src);
  const open = () => {
    // `src` can come from pasted HTML, so a click does nothing unless it parses as an http or
    // https URL.
    const url = safeHttpUrl(src);
    if (url) window.open(url, '_blank', 'noopener,noreferrer');
  };
  return (
    <NodeViewWrapper as="span" contentEditable={false} data-drag-handle className={`${block}-wrapper`}>
      {parser?.render ? (
        parser.render({ src })
      ) : (
        <Tooltip content={src}>
          <button
            type="button"
            className={`${block}-inner`}
            onMouseDown={(event) => event.preventDefault()}
            onClick={open}
          >
            <LinkIcon className={`${block}-icon`} />
            <span className={`${block}-label`}>{linkTagLabel(src)}</span>
          </button>
        </Tooltip>
      )}
    </NodeViewWrapper>
  );
}
