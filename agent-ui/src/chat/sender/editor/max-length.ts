/*
 * Filters each transaction before it is applied, comparing the text length before and after, and
 * reports a refused change to the host with both values.
 */
import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { SenderEditorController } from './editor-controller';

/** Refuses a change that makes the text longer than `maxLength`. Shortening a text over the limit is allowed. */
export function createMaxLengthExtension(controller: SenderEditorController) {
  const plugin = new Plugin({
    filterTransaction(transaction, state) {
      const { maxLength = 0, getTextCount = leafText, onMaxLengthExceed } = controller.props;
      if (!(maxLength > 0) || !transaction.docChanged) return true;

      // A line break between text blocks counts as one character. `getTextCount` replaces
      // `leafText` for leaves other than text.
      const count = (doc: Node) => doc.textBetween(0, doc.content.size, '\n', getTextCount).length;
      const nextLength = count(transaction.doc);
      const preLength = count(state.doc);
      // With a limit of 10 and a text of 14, a change to 12 or 14 passes and one to 15 is refused.
      if (nextLength <= Math.max(maxLength, preLength)) return true;

      const preValue = controller.getValueFromJson(state.doc.toJSON());
      const nextValue = controller.getValueFromJson(transaction.doc.toJSON());
      onMaxLengthExceed?.({ maxLength, nextLength, preLength, preValue, nextValue });
      return false;
    },
  });
  return Extension.create({ name: 'drux-max-length', addProseMirrorPlugins: () => [plugin] });
}

function leafText({ type, attrs }: Node): string {
  if (type.name === 'hardBreak') return '\n';
  return type.name === 'linkTagSlot' ? attrs.src : '';
}
