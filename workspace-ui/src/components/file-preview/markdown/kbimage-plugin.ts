import type { MarkdownTreePlugin } from '@agent-ui/chat/markdown/pipeline/plugin-types';

const IMAGE_LINE = /^ {0,3}!\[([^\]\\\r\n]*)\]\((halvet:\/\/[^\s<>()]*)\)[ \t]*$/i;
const KBIMAGE_END = /<\/kbimage>[ \t]*$/i;

/** The server writes image lines right after a `kbimage` element, where markdown reads them as raw HTML. */
export const kbimagePlugin: MarkdownTreePlugin = {
  name: 'kx-kbimage',
  config: { priority: 2 },
  modifier(tree) {
    for (const node of tree.children) {
      if (node.type !== 'html') continue;
      let followsKbimage = false;
      node.value = node.value.replace(/[^\r\n]+/g, (line) => {
        const [, alt = '', target] = (followsKbimage && IMAGE_LINE.exec(line)) || [];
        if (target) return `<img alt="${escapeAttribute(alt)}" src="${escapeAttribute(target)}">`;
        followsKbimage = KBIMAGE_END.test(line);
        return line;
      });
    }
  },
};

const escapeAttribute = (text: string) => text.replace(/[&"<>]/g, (mark) => `&#${mark.charCodeAt(0)};`);
