import type { Extension } from '@codemirror/state';
import { Decoration, EditorView, WidgetType } from '@codemirror/view';

class SuffixWidget extends WidgetType {
  constructor(readonly text: string) {
    super();
  }

  toDOM(): HTMLElement {
    const element = document.createElement('pre');
    element.className = 'kx-file-preview__editor-suffix';
    element.textContent = this.text;
    return element;
  }
}

/** Shows a text below the document without making it a part of the document. */
export function readOnlySuffixWidget(text: string): Extension {
  const widget = Decoration.widget({ widget: new SuffixWidget(text), block: true, side: 1 });
  return EditorView.decorations.compute(['doc'], ({ doc }) => Decoration.set(widget.range(doc.length)));
}
