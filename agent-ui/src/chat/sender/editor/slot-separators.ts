/*
 * Gives the cursor a text position between neighbouring tags and hides that character's existence
 * from typing and deleting. After a document change the plugin adds missing separators; the key
 * and input handlers then treat a separator as if it weren't there. Composed text bypasses the
 * input handler, so its separator is removed once the composition has ended.
 */
import { Extension } from '@tiptap/core';
import { type EditorState, Plugin, type Transaction } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { ZERO_WIDTH_CHAR } from '../value/sender-value';
import { isCustomSlot } from '../value/value-to-document';

/** Keeps a zero-width character between adjacent tags, and removes it when text takes its place. */
export const SlotSeparators = Extension.create({
  name: 'drux-common-extension',
  addProseMirrorPlugins: () => [
    new Plugin({
      // ProseMirror calls this again after an appended transaction. The second pass finds the
      // separators in place and returns null, which ends the loop.
      appendTransaction: (transactions, _, state) =>
        transactions.some(({ docChanged }) => docChanged) ? insertSeparators(state) : null,
      props: {
        handleKeyDown: (view, event) =>
          event.key === 'Backspace' && !event.isComposing && deleteBackward(view),
        handleTextInput: (view, from, to, text) =>
          !view.composing && replaceSeparatorOnInput(view, from, to, text),
        handleDOMEvents: {
          // ProseMirror reads the composed text from the page only after this event.
          compositionend: (view) => void setTimeout(() => dropLeadingSeparator(view)),
        },
      },
    }),
  ],
});

function insertSeparators(state: EditorState): Transaction | null {
  const positions: number[] = [];
  state.doc.descendants((node, position, parent, index) => {
    if (isCustomSlot(node) && isCustomSlot(parent?.maybeChild(index + 1)))
      positions.push(position + node.nodeSize);
  });
  if (!positions.length) return null;
  const transaction = state.tr;
  // Works from the last position to the first, since an insertion shifts the positions behind it.
  for (const position of positions.reverse()) transaction.insertText(ZERO_WIDTH_CHAR, position);
  return transaction;
}

function deleteBackward({ state, dispatch }: EditorView): boolean {
  const { empty, $from, from } = state.selection;
  const before = $from.nodeBefore?.text;
  // Longer text before the cursor is left to the default deletion.
  if (!empty || before?.length !== 1) return false;

  if (before === ZERO_WIDTH_CHAR) {
    const slot = state.doc.resolve(from - 1).nodeBefore;
    if (!slot || !isCustomSlot(slot)) return false;
    // Deletes the tag together with its separator. Removing the separator alone between two tags
    // would have it inserted again at once, and Backspace would seem to do nothing.
    dispatch(state.tr.delete(from - 1 - slot.nodeSize, from).scrollIntoView());
    return true;
  }
  if (!isCustomSlot($from.nodeAfter)) return false;
  // The last character before a tag is exchanged for a separator, so the cursor keeps a text node
  // to stand in.
  dispatch(state.tr.insertText(ZERO_WIDTH_CHAR, from - 1, from));
  return true;
}

function replaceSeparatorOnInput(
  { state, dispatch }: EditorView,
  from: number,
  to: number,
  text: string,
): boolean {
  const { nodeBefore, nodeAfter } = state.doc.resolve(from);
  if (nodeBefore?.text === ZERO_WIDTH_CHAR) dispatch(state.tr.insertText(text, from - 1, to));
  else if (nodeAfter?.text === ZERO_WIDTH_CHAR)
    dispatch(state.tr.insertText(text, from, Math.max(to, from + 1)));
  else return false;
  return true;
}

/** The composed text may have landed on either side of a separator. */
function dropLeadingSeparator(view: EditorView): void {
  // This runs from a timeout, by which time the view may be gone or a new composition under way.
  if (view.isDestroyed || view.composing) return;
  const { $from, from } = view.state.selection;
  const before = $from.nodeBefore?.text ?? '';
  // For a separator and two composed characters ending at position 10, `before.length` is 3 and
  // the range 7 to 8 is deleted.
  if (before.startsWith(ZERO_WIDTH_CHAR))
    view.dispatch(view.state.tr.delete(from - before.length, from - before.length + 1));
  else if (before && $from.nodeAfter?.text === ZERO_WIDTH_CHAR)
    view.dispatch(view.state.tr.delete(from, from + 1));
}
