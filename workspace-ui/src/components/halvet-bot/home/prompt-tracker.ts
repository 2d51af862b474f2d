interface TextEdit {
  /** The replaced range of the old text. */
  from: number;
  to: number;
  /** The change in length. */
  delta: number;
}

/** Finds the edit that turned one text into another. Where repeated characters hide its place, the caret decides. */
function diffTextEdit(before: string, after: string, caret?: number): TextEdit | undefined {
  const shorter = Math.min(before.length, after.length);
  const delta = after.length - before.length;
  let prefix = 0;
  while (prefix < shorter && before[prefix] === after[prefix]) prefix++;
  let suffix = 0;
  while (suffix < shorter && before.at(-1 - suffix) === after.at(-1 - suffix)) suffix++;
  if (prefix + suffix <= shorter) return { from: prefix, to: before.length - suffix, delta };

  if (caret === undefined || caret < 0 || caret > after.length) return undefined;
  const oldCaret = caret - delta;
  if (oldCaret < 0 || before.slice(oldCaret) !== after.slice(caret)) return undefined;
  return { from: Math.min(prefix, oldCaret, caret), to: oldCaret, delta };
}

/** Remembers where the last prompt is in the draft, so that the next one replaces it unless it was edited. */
export class PromptTracker {
  #text: string;
  #range: { from: number; to: number } | undefined;

  constructor(text: string) {
    this.#text = text;
  }

  edit(text: string, caret?: number): void {
    if (text === this.#text) return;
    const range = this.#range;
    const edit = range && diffTextEdit(this.#text, text, caret);
    this.#text = text;
    if (!range || !edit) this.release();
    else if (edit.to <= range.from)
      this.#range = { from: range.from + edit.delta, to: range.to + edit.delta };
    else if (edit.from < range.to) this.release();
  }

  /** Returns the draft with the prompt in it. */
  insert(text: string, prompt: string): string {
    this.edit(text);
    const range = this.#range;
    const appendTo = text.trim() ? `${text}\n` : '';
    const head = range ? text.slice(0, range.from) : appendTo;
    this.#text = head + prompt + (range ? text.slice(range.to) : '');
    this.#range = { from: head.length, to: head.length + prompt.length };
    return this.#text;
  }

  release(): void {
    this.#range = undefined;
  }
}
