/*
 * Keeps the position of each annotation whose wording occurs exactly once. Ranges come from a
 * search when the field is created and when an edit replaces the whole text; other edits only map
 * them. A view plugin reports input-method composition as effects, so that a passage emptied in
 * the middle of it survives until the end. The undo history carries the earlier ranges along,
 * because mapping alone can't bring back a dropped one.
 */
import { invertedEffects } from '@codemirror/commands';
import {
  type ChangeDesc,
  type Extension,
  StateEffect,
  StateField,
  type Text,
  type Transaction,
} from '@codemirror/state';
import { ViewPlugin } from '@codemirror/view';
import { normalizeLineBreaks } from '@ui-base/text/split-lines';
import { createMatchLocator } from '@workspace-ui/components/wiki-dashboard/match-locator/create-match-locator';
import type { EditorAnnotation } from '../model/file-editing-capability';

interface AnnotationRange {
  from: number;
  to: number;
  annotation: EditorAnnotation;
}

export type AnnotationRanges = StateField<readonly AnnotationRange[]>;

/** The last change of a composition may arrive just after its end event. */
const COMPOSITION_TAIL_MS = 50;

export const setComposing = StateEffect.define<boolean>();

const replaceRanges = StateEffect.define<readonly AnnotationRange[]>({
  // Effects stored in the history are mapped through changes that it doesn't record, so the ranges
  // still fit when they are restored.
  map: (ranges, changes) => mapAnnotationRanges(ranges, changes, false),
});

const composing = StateField.define({
  create: () => false,
  update: (value, { effects }) => effects.findLast((effect) => effect.is(setComposing))?.value ?? value,
});

/** Finds the annotated passages, and follows them through edits, input-method composition and undo. */
export function trackAnnotations(annotations: readonly EditorAnnotation[]): AnnotationRanges {
  return StateField.define<readonly AnnotationRange[]>({
    create: ({ doc }) => locateAnnotations(doc, annotations),
    update(ranges, transaction) {
      // Must come before the mapping: an undo also changes the document, but its stored ranges
      // already fit the new text.
      const restored = transaction.effects.findLast((effect) => effect.is(replaceRanges));
      if (restored) return restored.value;
      const isComposing = transaction.state.field(composing);
      if (transaction.docChanged) {
        // A composition may rewrite the whole text, too. A new search would then lose the passage
        // whose wording is just being replaced.
        return !isComposing && replacesAll(transaction)
          ? locateAnnotations(transaction.newDoc, annotations)
          : mapAnnotationRanges(ranges, transaction.changes, isComposing);
      }
      // The composition is over, so a passage that got no new text is gone.
      const hasEnded = !isComposing && transaction.startState.field(composing, false);
      return hasEnded ? ranges.filter(({ from, to }) => from < to) : ranges;
    },
    provide: (field): Extension => [
      composing,
      compositionWatcher,
      invertedEffects.of(({ docChanged, startState }) =>
        docChanged ? [replaceRanges.of(startState.field(field, false) ?? [])] : [],
      ),
    ],
  });
}

/** Text typed at the edge of a passage stays outside it; text typed into an emptied passage becomes the passage. */
function mapAnnotationRanges(ranges: readonly AnnotationRange[], changes: ChangeDesc, keepEmpty: boolean) {
  return ranges
    .map(({ from, to, annotation }) => {
      // With the passage 5–8, text inserted at 5 moves the start and text inserted at 8 leaves the
      // end, so both stay outside. An emptied passage 5–5 maps the other way round: one typed
      // character makes it 5–6.
      const inwards = from < to ? 1 : -1;
      return { from: changes.mapPos(from, inwards), to: changes.mapPos(to, -inwards), annotation };
    })
    .filter(({ from, to }) => from < to || (keepEmpty && from === to));
}

function locateAnnotations(doc: Text, annotations: readonly EditorAnnotation[]): AnnotationRange[] {
  // The document's string has `\n` for every line break, so the wording needs the same form to
  // match.
  const locate = createMatchLocator(doc.toString());
  return annotations.flatMap((annotation) => {
    const found = locate(normalizeLineBreaks(annotation.matchText));
    return found.status === 'unique' ? [{ from: found.start, to: found.end, annotation }] : [];
  });
}

function replacesAll({ changes, startState }: Transaction): boolean {
  let coversAll = false;
  changes.iterChangedRanges((from, to) => {
    // In an empty document the first insertion counts as well, since 0 is both its start and its
    // end.
    coversAll ||= from === 0 && to === startState.doc.length;
  });
  return coversAll;
}

const compositionWatcher = ViewPlugin.define((view) => {
  const lifetime = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const listen = (type: string, listener: () => void) =>
    view.dom.addEventListener(type, listener, { capture: true, signal: lifetime.signal });
  listen('compositionstart', () => {
    // A composition that starts within the delay cancels the pending end of the last one, which
    // would otherwise switch the flag off halfway.
    clearTimeout(timer);
    view.dispatch({ effects: setComposing.of(true) });
  });
  listen('compositionend', () => {
    timer = setTimeout(() => view.dispatch({ effects: setComposing.of(false) }), COMPOSITION_TAIL_MS);
  });
  return {
    destroy() {
      lifetime.abort();
      // A timer left running would dispatch to a destroyed view.
      clearTimeout(timer);
    },
  };
});
