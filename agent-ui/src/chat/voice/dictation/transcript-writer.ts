import type { Editor } from '@tiptap/core';
import { Selection, type Transaction } from '@tiptap/pm/state';

/**
 * Keeps the latest transcript in an editor. It follows each dictated character through the user's own
 * edits, so that replacing or removing the transcript never touches what was typed.
 */
export class TranscriptWriter {
  readonly #editor: Editor;
  /** The positions of the dictated characters, in ascending order. */
  #positions: number[] = [];
  #afterComposition: (() => void) | undefined;

  constructor(editor: Editor) {
    this.#editor = editor;
    editor.on('transaction', this.#follow);
  }

  /** Replaces the previous transcript. The empty string removes it. */
  write(transcript: string): void {
    this.#whenNotComposing(() => this.#replace(transcript));
  }

  /** Writes the last transcript and stops following the editor. */
  finish(transcript?: string): void {
    this.#whenNotComposing(() => {
      if (transcript !== undefined) this.#replace(transcript);
      this.#editor.off('transaction', this.#follow);
    });
  }

  readonly #follow = ({
    transaction,
    appendedTransactions,
  }: {
    transaction: Transaction;
    appendedTransactions: Transaction[];
  }) => {
    for (const { mapping } of [transaction, ...appendedTransactions]) {
      this.#positions = this.#positions
        .map((position) => mapping.mapResult(position))
        .flatMap(({ deletedAfter, pos }) => (deletedAfter ? [] : pos));
    }
  };

  /** Changing the text around an input method's composition would break the composition off. */
  #whenNotComposing(run: () => void): void {
    if (this.#editor.isDestroyed) return;
    const { view } = this.#editor;
    const isWaiting = this.#afterComposition !== undefined;
    this.#afterComposition = run;
    const flush = () => {
      const latest = this.#afterComposition;
      this.#afterComposition = undefined;
      if (!this.#editor.isDestroyed) latest?.();
    };
    if (!view.composing) flush();
    else if (!isWaiting) view.dom.addEventListener('compositionend', () => setTimeout(flush), { once: true });
  }

  #replace(transcript: string): void {
    const { state, view } = this.#editor;
    const transaction = state.tr;
    const start = this.#positions[0] ?? Selection.atEnd(state.doc).to;
    for (const position of this.#positions.toReversed()) transaction.delete(position, position + 1);

    const needsBlank = /\S$/.test(transaction.doc.resolve(start).nodeBefore?.text ?? '');
    const text = transcript && needsBlank ? ` ${transcript}` : transcript;
    if (text) transaction.insert(start, state.schema.text(text));
    view.dispatch(transaction);
    // The length limit may have refused the change.
    if (view.state.doc !== state.doc)
      this.#positions = Array.from({ length: text.length }, (_, index) => start + index);
  }
}
