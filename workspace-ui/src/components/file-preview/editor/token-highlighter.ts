import { loadedHighlighter } from '@agent-ui/syntax/highlighter';
import { type Extension, RangeSetBuilder, StateEffect } from '@codemirror/state';
import {
  Decoration,
  type DecorationSet,
  type EditorView,
  ViewPlugin,
  type ViewUpdate,
} from '@codemirror/view';
import type { Grammar, Token, TokenStream } from 'prismjs';

const PAUSE_MS = 100;
const FLOW_SEQUENCE = 'kx-file-preview__token--flow-sequence';

const setHighlights = StateEffect.define<DecorationSet>();

/** Colours the whole text after each pause in typing. Until then the old colours move with the edits. */
export function createTokenHighlighter(grammar: Grammar, onError: (error: unknown) => void): Extension {
  class TokenHighlighter {
    decorations = Decoration.none;
    #timer: ReturnType<typeof setTimeout> | undefined;

    constructor(readonly view: EditorView) {
      this.#schedule(0);
    }

    update({ docChanged, changes, transactions }: ViewUpdate): void {
      if (docChanged) {
        this.decorations = this.decorations.map(changes);
        this.#schedule(PAUSE_MS);
      }
      for (const effect of transactions.flatMap(({ effects }) => effects)) {
        if (effect.is(setHighlights)) this.decorations = effect.value;
      }
    }

    destroy(): void {
      clearTimeout(this.#timer);
    }

    #schedule(delayMs: number): void {
      clearTimeout(this.#timer);
      this.#timer = setTimeout(() => {
        try {
          this.view.dispatch({
            effects: setHighlights.of(highlightTokens(this.view.state.doc.toString(), grammar)),
          });
        } catch (error) {
          onError(error);
        }
      }, delayMs);
    }
  }
  return ViewPlugin.fromClass(TokenHighlighter, { decorations: (plugin) => plugin.decorations });
}

export function highlightTokens(text: string, grammar: Grammar): DecorationSet {
  const builder = new RangeSetBuilder<Decoration>();
  const marks = new Map<string, Decoration>();
  let offset = 0;

  function addText(length: number, classes: string): void {
    if (length > 0 && classes) {
      const mark = marks.get(classes) ?? Decoration.mark({ class: `token${classes}` });
      marks.set(classes, mark);
      builder.add(offset, offset + length, mark);
    }
    offset += length;
  }

  function walk(stream: TokenStream, classes: string, isFrontMatter = false): void {
    let brackets = 0;
    for (const piece of Array.isArray(stream) ? stream : [stream]) {
      if (isFrontMatter && isPunctuation(piece, '[')) brackets += 1;
      const inherited = brackets > 0 ? `${classes} ${FLOW_SEQUENCE}` : classes;
      if (typeof piece === 'string') addText(piece.length, inherited);
      else
        walk(
          piece.content,
          [inherited, piece.type, piece.alias ?? []].flat().join(' '),
          piece.type === 'front-matter',
        );
      if (brackets > 0 && isPunctuation(piece, ']')) brackets -= 1;
    }
  }

  walk(loadedHighlighter()?.tokenize(text, grammar) ?? [], '');
  return builder.finish();
}

const isPunctuation = (piece: string | Token, mark: string) =>
  typeof piece !== 'string' && piece.type === 'punctuation' && piece.content === mark;
