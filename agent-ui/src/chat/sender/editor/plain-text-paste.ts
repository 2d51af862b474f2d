import { Extension } from '@tiptap/core';
import { Slice } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { holdsTagElement } from '../tags/tag-node';
import { textToValue } from '../value/sender-value';
import { valueToFragment } from '../value/value-to-document';

/**
 * Pastes text exactly. By default ProseMirror drops the empty lines of plain text, and prefers the HTML
 * that code editors and browsers also put on the clipboard, whose indentation it collapses.
 */
export const PlainTextPaste = Extension.create({
  name: 'plainTextPaste',
  // The long-text tag and a host's own paste handlers are asked first.
  priority: 50,
  addProseMirrorPlugins: () => [
    new Plugin({
      props: {
        clipboardTextParser: (text, _context, _plain, view) => textSlice(text, view),
        handlePaste(view, { clipboardData }) {
          const text = clipboardData?.getData('text/plain');
          const html = clipboardData?.getData('text/html') ?? '';
          if (!text || isRicherThanItsText(html)) return false;

          let slice = textSlice(text, view);
          view.someProp('transformPasted', (transform) => {
            slice = transform(slice, view, true);
          });
          view.dispatch(view.state.tr.replaceSelection(slice).scrollIntoView().setMeta('uiEvent', 'paste'));
          return true;
        },
      },
    }),
  ],
});

/** Tags, mentions and lists are pasted from the HTML, unless it also holds a code block. */
function isRicherThanItsText(html: string): boolean {
  return holdsTagElement(html) || (/data-type="mention"|<[ou]l[\s>]/i.test(html) && !/<pre[\s>]/i.test(html));
}

function textSlice(text: string, view: EditorView): Slice {
  return new Slice(valueToFragment(textToValue(text), view.state.schema), 0, 0);
}
