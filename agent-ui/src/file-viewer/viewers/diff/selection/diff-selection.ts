/*
 * Follows text selection, pointer and keyboard in a diff and reports the result as one anchor.
 * Text goes through `anchorFromRange` and line numbers through `#selectLine`; both end in `#emit`,
 * which resolves the anchor, keeps it for copying, publishes line selections in `lines` and calls
 * `emitSelection`. Native text selection and line selection exclude each other, so several steps
 * exist to keep the events of one from clearing the other. Nothing is emitted before `attach` has
 * set the scope.
 */
import { ValueStore } from '@ui-base/state/value-store';
import { plainRects, rangeClientRects } from '../../../annotations/dom-text';
import type { EmitSelection, SelectionRect } from '../../../viewer-selection';
import type { DiffLayout } from '../diff-options';
import type { DiffDocument, DiffEntry, DiffSide } from '../patch/diff-document';
import { anchorFromRange } from './anchor-from-range';
import { type DiffAnchor, isSide, type LinesAnchor } from './diff-anchor';
import { type ResolvedDiffAnchor, resolveDiffAnchor } from './resolve-diff-anchor';

export interface SelectionScope {
  diff: DiffDocument;
  entry: DiffEntry | undefined;
  layout: DiffLayout;
  root: HTMLElement;
  emitSelection: EmitSelection | undefined;
}

interface NumberedLine {
  side: DiffSide;
  number: number;
}

const NUMBER_BUTTON = '[data-diff-line-number]';
const ARROW_STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1 };

/** The selection in one page of a diff: of text, or of whole lines by their numbers. */
export class DiffSelection {
  /**
   * Holds a value only while whole lines are selected; a text selection sets it to undefined.
   */
  readonly lines = new ValueStore<LinesAnchor | undefined>(undefined);
  #scope: SelectionScope | undefined;
  /**
   * Undefined when nothing is selected or the last anchor didn't resolve. Its text is what gets
   * copied.
   */
  #current: ResolvedDiffAnchor | undefined;
  /** The fixed end of a range of lines. */
  #pivot: NumberedLine | undefined;
  /**
   * The side on which a drag began. The pointer extends the range only over numbers of this side.
   */
  #dragSide: DiffSide | undefined;

  /** Starts listening. The returned function stops that and clears the selection. */
  attach(scope: SelectionScope): () => void {
    this.#scope = scope;
    const listening = new AbortController();
    const { signal } = listening;
    document.addEventListener('selectionchange', () => this.#onSelectionChange(scope), { signal });
    document.addEventListener('copy', (event) => this.#onCopy(scope, event), { signal });
    document.addEventListener('pointerdown', (event) => this.#onPointerDown(scope, event), { signal });
    document.addEventListener('pointerup', () => this.#endDrag(), { signal });
    document.addEventListener('keydown', (event) => this.#onKeyDown(scope, event), { signal });
    scope.root.addEventListener('pointerover', (event) => this.#onPointerOver(scope, event), { signal });
    scope.root.addEventListener('click', (event) => this.#onClick(scope, event), { signal });
    return () => {
      listening.abort();
      // Must run while the scope is still set, because `#emit` needs it to tell the listener that
      // the selection is gone.
      this.clear();
      this.#scope = undefined;
    };
  }

  /**
   * An arrow function, so that it can be handed out without its object. It leaves a native
   * selection that begins outside the root alone.
   */
  readonly clear = () => {
    this.#forget();
    const selection = document.getSelection();
    if (this.#scope?.root.contains(selection?.anchorNode ?? null)) selection?.removeAllRanges();
  };

  #forget(): void {
    this.#pivot = this.#dragSide = undefined;
    // The check avoids reporting null again when nothing is selected.
    if (this.#current) this.#emit(undefined, []);
  }

  #endDrag(): void {
    this.#dragSide = undefined;
  }

  /**
   * An anchor that doesn't resolve counts as no selection: it clears `#current` and `lines` and
   * emits null.
   */
  #emit(anchor: DiffAnchor | undefined, rects: SelectionRect[]): void {
    if (!this.#scope) return;
    const { diff, layout, emitSelection } = this.#scope;
    const resolved = resolveDiffAnchor(diff, anchor);
    this.#current = resolved;
    this.lines.set(resolved?.anchor.kind === 'lines' ? resolved.anchor : undefined);
    const payload = resolved && { type: 'diff', anchor, text: resolved.text, segments: resolved.segments };
    emitSelection?.(payload ? { fileType: 'diff', viewMode: layout, payload, anchor: { rects } } : null);
  }

  #selectLine(
    { diff, entry, root, emitSelection }: SelectionScope,
    line: NumberedLine,
    extend: boolean,
  ): void {
    if (!entry) return;
    const { side } = line;
    // The pivot stays put while a range is extended on its side. With pivot 8, extending to 5
    // selects 5 to 8, and then extending to 10 selects 8 to 10.
    if (!extend || this.#pivot?.side !== side) this.#pivot = line;
    const startLine = Math.min(this.#pivot.number, line.number);
    const endLine = Math.max(this.#pivot.number, line.number);
    const { partIndex, entryIndex } = entry;
    // Measuring forces layout, so it is skipped when nobody listens.
    const rects = emitSelection ? lineRects(root, side, startLine, endLine) : [];
    this.#emit(
      { kind: 'lines', revision: diff.revision, partIndex, entryIndex, side, startLine, endLine },
      rects,
    );
    // The `selectionchange` that follows finds no range, and `#onSelectionChange` keeps a `lines`
    // anchor in that case.
    document.getSelection()?.removeAllRanges();
  }

  #onSelectionChange({ diff, entry, root }: SelectionScope): void {
    const selection = document.getSelection();
    if (!selection?.rangeCount || selection.isCollapsed) {
      // A collapsed selection ends a text selection but not a line selection, which has no native
      // counterpart.
      if (this.#current && this.#current.anchor.kind !== 'lines') this.#forget();
      return;
    }
    const range = selection.getRangeAt(0);
    // After text has been selected, the next Shift+click starts a new range of lines instead of
    // extending the old one.
    this.#pivot = undefined;
    if (root.contains(range.commonAncestorContainer))
      this.#emit(anchorFromRange(diff, entry, root, range), rangeClientRects(range));
    else this.#forget();
  }

  /** Copies the lines' own text, without numbers and operation marks. */
  #onCopy({ root }: SelectionScope, event: ClipboardEvent): void {
    // Selecting lines removes the native selection, so the focused number button is then what
    // shows that the copy belongs to this diff.
    const isHere = [document.getSelection()?.anchorNode ?? null, document.activeElement].some((node) =>
      root.contains(node),
    );
    if (!this.#current || !event.clipboardData || !isHere) return;
    event.clipboardData.setData('text/plain', this.#current.text);
    // Without this the browser would ignore the data set above and copy its own selection.
    event.preventDefault();
  }

  #onPointerDown(scope: SelectionScope, event: PointerEvent): void {
    const line = numberedLineAt(scope.root, event.target);
    // A right click opens the menu from which the selection is copied.
    if (event.button !== 0) return;
    if (!line) {
      this.#forget();
      return;
    }
    event.preventDefault();
    // Focus on the button lets a later copy be recognised as belonging here and gives the arrow
    // keys their starting line.
    line.button.focus({ preventScroll: true });
    this.#dragSide = line.side;
    this.#selectLine(scope, line, event.shiftKey);
  }

  #onPointerOver(scope: SelectionScope, event: PointerEvent): void {
    const line = numberedLineAt(scope.root, event.target);
    // `buttons` is 1 while the primary button alone is held, so a drag whose release went
    // unnoticed doesn't go on selecting.
    if (line && line.side === this.#dragSide && event.buttons === 1) this.#selectLine(scope, line, true);
  }

  #onClick(scope: SelectionScope, event: MouseEvent): void {
    const line = numberedLineAt(scope.root, event.target);
    // A click by Enter or Space has a `detail` of 0. Pointer clicks were already handled on
    // `pointerdown`.
    const isFromKeyboard = event.detail === 0;
    if (line && isFromKeyboard) this.#selectLine(scope, line, event.shiftKey);
  }

  #onKeyDown(scope: SelectionScope, event: KeyboardEvent): void {
    if (event.key === 'Escape') this.#forget();
    const step = ARROW_STEPS[event.key];
    const line = numberedLineAt(scope.root, event.target);
    if (!step || !line) return;
    event.preventDefault();
    const buttons = [...scope.root.querySelectorAll(`${NUMBER_BUTTON}[data-side="${line.side}"]`)];
    // Steps to the neighbouring button in document order, which may jump over line numbers that
    // the diff leaves out. Past either end the index finds no button, and the selection stays as
    // it is.
    const target = numberedLineAt(scope.root, buttons[buttons.indexOf(line.button) + step]);
    if (!target) return;
    this.#pivot ??= line;
    this.#selectLine(scope, target, event.shiftKey);
    target.button.focus();
  }
}

function numberedLineAt(root: HTMLElement, target: EventTarget | null | undefined) {
  const button = target instanceof Element ? target.closest<HTMLElement>(NUMBER_BUTTON) : null;
  const side = button?.dataset.side;
  if (!button || !root.contains(button) || !isSide(side)) return undefined;
  return { button, side, number: Number(button.dataset.diffLineNumber) };
}

function lineRects(root: HTMLElement, side: DiffSide, startLine: number, endLine: number): SelectionRect[] {
  // A `both` cell carries a number for each side. A cell without a number for this side reads as 0
  // and falls outside the range.
  const cells = [...root.querySelectorAll(`[data-diff-side="${side}"], [data-diff-side="both"]`)].filter(
    (cell) => {
      const number = Number(cell.getAttribute(`data-${side}-line`));
      return startLine <= number && number <= endLine;
    },
  );
  return plainRects(cells.map((cell) => cell.getBoundingClientRect()));
}
