import type { MarkdownTreePlugin } from '@agent-ui/chat/markdown/pipeline/plugin-types';
import type { Root } from 'mdast';
import { visit } from 'unist-util-visit';
import { rewriteHalvetImageSrc } from './halvet-image-src';

const IMAGE_LINE = /^ {0,3}!\[([^\]\\\r\n]*)\]\((halvet:\/\/[^\s<>()]*)\)[ \t]*$/i;
const KBIMAGE_END = /<\/kbimage>[ \t]*$/i;

/** Lets images with a `halvet://` source through the renderer. */
export const halvetImagesPlugin: MarkdownTreePlugin = {
  name: 'kx-halvet-images',
  config: { priority: 2 },
  modifier(tree) {
    rewriteKbimageBlocks(tree);
    rewriteHalvetImageNodes(tree);
  },
};

/** The server writes image lines right after a `kbimage` element, where markdown reads them as raw HTML. */
function rewriteKbimageBlocks(tree: Root): void {
  for (const node of tree.children) {
    if (node.type !== 'html') continue;
    let followsKbimage = false;
    node.value = node.value.replace(/[^\r\n]+/g, (line) => {
      const [, alt = '', target] = (followsKbimage && IMAGE_LINE.exec(line)) || [];
      if (target) return `<img alt="${escapeAttribute(alt)}" src="${rewriteHalvetImageSrc(target)}">`;
      followsKbimage = KBIMAGE_END.test(line);
      return line;
    });
  }
}

/**
 * A reference and its definition may be converted at different times, so the definition itself is rewritten.
 * A link that uses it gets its URI back when it is clicked.
 */
function rewriteHalvetImageNodes(tree: Root): void {
  visit(tree, (node) => {
    if (node.type === 'image' || node.type === 'definition') node.url = rewriteHalvetImageSrc(node.url);
  });
}

const escapeAttribute = (text: string) => text.replace(/[&"<>]/g, (mark) => `&#${mark.charCodeAt(0)};`);
