/*
 * Colours source text with mark decorations. Each change moves the existing marks and restarts a
 * timer; when it fires, a new `LineColors` for the whole text delivers some colours at once and
 * the others on request, in blocks around the viewport. Results enter the editor as effects, and
 * `update` swaps the marks of just the lines they cover.
 */
import { LineColors, type LineSegments } from '@agent-ui/file-viewer/viewers/code/line-colors';
import { type Extension, type Range, StateEffect, type Text } from '@codemirror/state';
import { Decoration, type EditorView, type PluginValue, ViewPlugin, type ViewUpdate } from '@codemirror/view';

interface ColouredLines {
  /**
   * Counted from 0, while CodeMirror counts lines from 1; hence the `+ 1` wherever a line is
   * looked up.
   */
  firstLine: number;
  lines: LineSegments;
}

const PAUSE_MS = 100;
const LINES_PER_REQUEST = 50;

const showColors = StateEffect.define<ColouredLines>();

/** Colours the lines on screen. After a change, the old colours move with the text until the next pause in typing. */
export function createTokenHighlighter(language: string): Extension {
  return ViewPlugin.define((view) => new TokenHighlighter(view, language), {
    decorations: (plugin) => plugin.decorations,
  });
}

class TokenHighlighter implements PluginValue {
  decorations = Decoration.none;
  readonly #view: EditorView;
  readonly #language: string;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The colours of the current text, once there was a pause. */
  #colors: LineColors | undefined;
  /**
   * First lines of the blocks already asked for in the current text, so that scrolling back
   * doesn't request them again.
   */
  readonly #requested = new Set<number>();

  constructor(view: EditorView, language: string) {
    this.#view = view;
    this.#language = language;
    // Even a delay of 0 waits until the view has finished its update; a dispatch from within one
    // would throw.
    this.#restart(0);
  }

  update({ docChanged, viewportChanged, changes, state, transactions }: ViewUpdate): void {
    if (docChanged) {
      this.decorations = this.decorations.map(changes);
      this.#restart(PAUSE_MS);
    } else if (viewportChanged) this.#requestVisible();
    for (const { value } of transactions.flatMap(({ effects }) => effects.filter((it) => it.is(showColors))))
      this.#replaceMarks(state.doc, value);
  }

  destroy(): void {
    clearTimeout(this.#timer);
    this.#colors?.dispose();
  }

  /** Also ends a worker that is busy with the text from before. */
  #restart(delayMs: number): void {
    this.destroy();
    // Stops requests until the next pause, and makes `#requestVisible` ignore answers for the old
    // text.
    this.#colors = undefined;
    this.#requested.clear();
    this.#timer = setTimeout(() => {
      const { doc } = this.#view.state;
      this.#colors = new LineColors(doc.toString(), this.#language);
      // A token may be cut at the end of the immediate colours. Then those from before the change are better.
      if (this.#colors.isComplete || this.decorations.size === 0)
        this.#show(0, this.#colors.immediate(0, doc.lines));
      this.#requestVisible();
    }, delayMs);
  }

  #requestVisible(): void {
    const colors = this.#colors;
    const { viewport, state } = this.#view;
    const last = state.doc.lineAt(viewport.to).number;
    let first = state.doc.lineAt(viewport.from).number - 1;
    for (first -= first % LINES_PER_REQUEST; first < last; first += LINES_PER_REQUEST) {
      if (!colors || this.#requested.has(first)) continue;
      this.#requested.add(first);
      const firstLine = first;
      colors.request(firstLine, LINES_PER_REQUEST, (lines) => {
        if (this.#colors === colors) this.#show(firstLine, lines);
      });
    }
  }

  #show(firstLine: number, lines: LineSegments): void {
    // An empty result covers no lines, so there is nothing to replace.
    if (lines.length) this.#view.dispatch({ effects: showColors.of({ firstLine, lines }) });
  }

  #replaceMarks(doc: Text, { firstLine, lines }: ColouredLines): void {
    this.decorations = this.decorations.update({
      filterFrom: doc.line(firstLine + 1).from,
      filterTo: doc.line(firstLine + lines.length).to,
      // Drops the old marks within the filtered lines; marks elsewhere stay.
      filter: () => false,
      add: lines.flatMap((segments = [], index) => marksOf(segments, doc.line(firstLine + index + 1).from)),
    });
  }
}

function marksOf(segments: NonNullable<LineSegments[number]>, lineStart: number): Range<Decoration>[] {
  // Segments carry no offsets, so positions add up from their lengths: from 10, 'let' is 10–13 and
  // a following space 13–14. A segment without types gets no mark but still moves the position.
  let end = lineStart;
  return segments.flatMap(({ text, types }) => {
    const start = end;
    end += text.length;
    return types.length ? [markFor(`token ${types.join(' ')}`).range(start, end)] : [];
  });
}

/**
 * Shared by all editors: each combination of classes needs only one decoration.
 */
const marks = new Map<string, Decoration>();

function markFor(classes: string): Decoration {
  const mark = marks.get(classes) ?? Decoration.mark({ class: classes });
  marks.set(classes, mark);
  return mark;
}
