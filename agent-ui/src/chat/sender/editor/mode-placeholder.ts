/*
 * Draws a widget with the placeholder text behind a mode tag, as a decoration that leaves the
 * document unchanged. The position is worked out afresh from the document whenever ProseMirror
 * asks for decorations.
 */
import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';

const KEY = new PluginKey('ModePlaceholder');

/** Shows the placeholder after a mode tag while the editor holds nothing else. */
export function createModePlaceholder(className: string, getPlaceholder: () => string) {
  const decorations = ({ doc }: { doc: Node }) => {
    const placeholder = getPlaceholder();
    const position = placeholder ? positionAfterLoneModeTag(doc) : undefined;
    if (position === undefined) return null;
    const draw = () => {
      const span = Object.assign(document.createElement('span'), { className });
      span.dataset.placeholder = placeholder;
      return span;
    };
    // `side: 1` puts the widget after the cursor. The key lets ProseMirror keep the drawn element
    // until the text changes.
    return DecorationSet.create(doc, [Decoration.widget(position, draw, { side: 1, key: placeholder })]);
  };
  return Extension.create({
    name: 'ModePlaceholder',
    addProseMirrorPlugins: () => [new Plugin({ key: KEY, props: { decorations } })],
  });
}

function positionAfterLoneModeTag(doc: Node): number | undefined {
  // An empty paragraph passes too, since `every` holds for no children.
  const holdsOnlyModeTags = (block: Node) =>
    block.type.name === 'paragraph' && block.children.every(({ type }) => type.name === 'modeTagSlot');
  if (!doc.children.every(holdsOnlyModeTags)) return undefined;
  let position: number | undefined;
  doc.forEach((paragraph, offset) => {
    // Points just inside the paragraph's end: at offset 0 with content of size 1, `nodeSize` is 3
    // and the position 2. With no tag at all it stays undefined.
    if (paragraph.childCount > 0) position ??= offset + paragraph.nodeSize - 1;
  });
  return position;
}
