/*
 * Marks the lines and gutter cells of annotated passages and attaches the tooltip. One state field
 * follows the passages; a second derives from it a map of line starts to annotations, which the
 * decorations, the gutter classes and the tooltip all read. The lookups need a state that contains
 * `extension`, since they read the same fields.
 */
import { type EditorState, type Extension, RangeSet, StateField } from '@codemirror/state';
import { Decoration, EditorView, GutterMarker, gutterLineClass } from '@codemirror/view';
import type { EditorAnnotation } from '../model/file-editing-capability';
import { type AnnotationRanges, trackAnnotations } from './annotation-ranges';
import {
  ANNOTATED_GUTTER,
  ANNOTATED_LINE,
  type AnnotatedLines,
  annotationTooltip,
} from './annotation-tooltip';

export interface AnnotationMarkers {
  extension: Extension;
  /** Returns the start of the passage with this wording. */
  annotationPosition(state: EditorState, matchText: string): number | undefined;
  /** Returns the start of the first annotated line. */
  firstLine(state: EditorState): number | undefined;
}

const lineMark = Decoration.line({ class: ANNOTATED_LINE });
const gutterMark = new (class extends GutterMarker {
  override elementClass = ANNOTATED_GUTTER;
})();

/** Marks the lines of annotated passages, and shows their reasons in a tooltip. */
export function createAnnotationMarkers(annotations: readonly EditorAnnotation[]): AnnotationMarkers {
  const ranges = trackAnnotations(annotations);
  const lines: AnnotatedLines = StateField.define({
    create: (state) => annotatedLines(state, ranges),
    // Ranges can change without an edit: those still empty are dropped when a composition ends.
    update: (value, { docChanged, state, startState }) =>
      docChanged || state.field(ranges) !== startState.field(ranges, false)
        ? annotatedLines(state, ranges)
        : value,
  });
  // The map is in the order of the annotations, but CodeMirror's range sets must be built in the
  // order of the text.
  const lineStarts = (state: EditorState) => [...state.field(lines).keys()].sort((a, b) => a - b);
  return {
    extension: [
      ranges,
      lines,
      EditorView.decorations.compute([lines], (state) =>
        Decoration.set(lineStarts(state).map((at) => lineMark.range(at))),
      ),
      gutterLineClass.compute([lines], (state) =>
        RangeSet.of(lineStarts(state).map((at) => gutterMark.range(at))),
      ),
      annotationTooltip(lines),
    ],
    // Gives undefined for a passage that was not found or has been deleted since.
    annotationPosition: (state, matchText) =>
      state.field(ranges).find(({ annotation }) => annotation.matchText === matchText)?.from,
    firstLine: (state) => lineStarts(state)[0],
  };
}

function annotatedLines(
  state: EditorState,
  ranges: AnnotationRanges,
): ReadonlyMap<number, readonly EditorAnnotation[]> {
  const { doc } = state;
  const lines = new Map<number, EditorAnnotation[]>();
  for (const { from, to, annotation } of state.field(ranges)) {
    const last = doc.lineAt(Math.max(from, to - 1)).number;
    for (let number = doc.lineAt(from).number; number <= last; number += 1) {
      const start = doc.line(number).from;
      // Passages that share a line add up, in the order of the ranges.
      lines.set(start, [...(lines.get(start) ?? []), annotation]);
    }
  }
  return lines;
}
