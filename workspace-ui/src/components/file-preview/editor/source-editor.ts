import { offerFileKeys } from '@agent-ui/file-viewer/chrome/file-keys';
import { defaultKeymap, history, historyKeymap, indentWithTab, selectAll } from '@codemirror/commands';
import { openSearchPanel, search, searchKeymap } from '@codemirror/search';
import { Compartment, EditorState, type Extension, Transaction } from '@codemirror/state';
import { EditorView, keymap, lineNumbers, ViewPlugin } from '@codemirror/view';
import { normalizeLineBreaks } from '@ui-base/text/split-lines';
import type { EditorAnnotation, InitialAnnotation } from '../model/file-editing-capability';
import { type AnnotationMarkers, createAnnotationMarkers } from './annotation-markers';
import type { CodeEditorProps } from './code-editor-props';
import { readOnlySuffixWidget } from './read-only-suffix';
import { searchPhrases } from './search-phrases';

type SourceEditorOptions = Omit<CodeEditorProps, 'source' | 'saving' | 'onHandleChange'>;

/** A CodeMirror view whose text is kept in step with a draft that its owner holds. */
export class SourceEditor {
  readonly view: EditorView;
  /** Whether the editor should get the keyboard focus as it opens. */
  readonly takesFocus: boolean;
  readonly #editability = new Compartment();
  readonly #highlighting = new Compartment();
  readonly #marks = new Compartment();
  #marked: Pick<SourceEditorOptions, 'annotations' | 'readOnlySuffix'>;
  /** Texts that were sent to the owner and haven't come back as the draft yet, oldest first. */
  #sent: string[] = [];

  constructor(parent: HTMLElement, options: SourceEditorOptions) {
    const { draft, annotations = [], initialAnnotation, readOnlySuffix, onChange } = options;
    const markers = markersFor(annotations);
    this.#marked = { annotations: options.annotations, readOnlySuffix };
    const state = EditorState.create({
      doc: draft,
      extensions: [
        history(),
        lineNumbers(),
        EditorView.lineWrapping,
        // After Escape, Tab leaves the editor.
        keymap.of([...SEARCH_KEYS, ...defaultKeymap, ...historyKeymap, indentWithTab]),
        search({ top: true, scrollToMatch: (range) => EditorView.scrollIntoView(range, { y: 'center' }) }),
        fileKeys,
        this.#editability.of([]),
        this.#highlighting.of([]),
        this.#marks.of(marksExtension(markers, readOnlySuffix)),
        EditorView.updateListener.of(({ docChanged, transactions, state: { doc } }) => {
          if (!docChanged || transactions.every((transaction) => transaction.annotation(Transaction.remote)))
            return;
          const text = doc.toString();
          this.#sent.push(text);
          onChange(text);
        }),
      ],
    });

    const position = initialPosition(state, markers, annotations, initialAnnotation);
    const placesCursor = initialAnnotation !== undefined && position !== undefined;
    this.view = new EditorView({
      parent,
      state: placesCursor ? state.update({ selection: { anchor: position } }).state : state,
      scrollTo: position === undefined ? undefined : EditorView.scrollIntoView(position, { y: 'center' }),
    });
    this.takesFocus =
      initialAnnotation === undefined || (placesCursor && typeof initialAnnotation === 'object');
  }

  /** Replaces the text, unless the draft is only the late echo of something typed here. */
  setDraft(draft: string): void {
    const text = normalizeLineBreaks(draft);
    const echo = this.#sent.indexOf(text);
    const { doc } = this.view.state;
    const isCurrent = text === doc.toString();
    this.#sent = echo < 0 || isCurrent ? [] : this.#sent.slice(echo + 1);
    if (echo >= 0 || isCurrent) return;
    this.view.dispatch({
      changes: { from: 0, to: doc.length, insert: text },
      annotations: [Transaction.addToHistory.of(false), Transaction.remote.of(true)],
    });
  }

  /** Lines are counted from 1. The draft may have fewer of them than the file. */
  showLine(line: number): void {
    const { doc } = this.view.state;
    const { from } = doc.line(Math.min(line, doc.lines));
    const effects = EditorView.scrollIntoView(from, { y: 'center' });
    this.view.dispatch({ selection: { anchor: from }, effects });
  }

  setEditability(readOnly: boolean, label: string): void {
    this.#reconfigure(this.#editability, [
      EditorState.readOnly.of(readOnly),
      EditorState.phrases.of(searchPhrases()),
      EditorView.editable.of(!readOnly),
      EditorView.contentAttributes.of({
        'aria-label': label,
        'aria-readonly': String(readOnly),
        tabindex: '0',
        spellcheck: 'false',
      }),
    ]);
  }

  setHighlighting(extension: Extension): void {
    this.#reconfigure(this.#highlighting, extension);
  }

  /** Other annotations are searched for anew in the current text. */
  setMarks(annotations: readonly EditorAnnotation[] | undefined, readOnlySuffix: string | undefined): void {
    if (annotations === this.#marked.annotations && readOnlySuffix === this.#marked.readOnlySuffix) return;
    this.#marked = { annotations, readOnlySuffix };
    this.#reconfigure(this.#marks, marksExtension(markersFor(annotations), readOnlySuffix));
  }

  #reconfigure(compartment: Compartment, extension: Extension): void {
    this.view.dispatch({ effects: compartment.reconfigure(extension) });
  }
}

/** The keys that also work in the search panel. The others need several selections at once. */
const SEARCH_KEYS = searchKeymap.filter(({ scope }) => scope);

/** Lets the search begin while the focus is in the file tree. */
const fileKeys = ViewPlugin.define((view) => ({
  destroy: offerFileKeys(view.dom, {
    find: () => openSearchPanel(view),
    selectAll: () => {
      selectAll(view);
      view.focus();
    },
  }),
}));

const markersFor = (annotations?: readonly EditorAnnotation[]) =>
  annotations?.length ? createAnnotationMarkers(annotations) : undefined;

function marksExtension(markers: AnnotationMarkers | undefined, suffix: string | undefined): Extension {
  return [markers?.extension ?? [], suffix ? readOnlySuffixWidget(suffix) : []];
}

function initialPosition(
  state: EditorState,
  markers: AnnotationMarkers | undefined,
  annotations: readonly EditorAnnotation[],
  initial: InitialAnnotation | undefined,
): number | undefined {
  if (initial === undefined) return markers?.firstLine(state);
  if (typeof initial === 'string') return markers?.annotationPosition(state, initial);
  return initial.locate(state.doc.toString(), annotations);
}
