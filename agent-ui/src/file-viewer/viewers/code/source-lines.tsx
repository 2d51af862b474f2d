/*
 * Lays out a text as groups of rows and connects them to search, annotations and selection. The
 * text is split into lines, then into groups that know their offsets; the same line indices lead
 * from a search hit back to its group. Groups mount gradually in the background, while the search
 * works on the strings and so finds lines that have no rows yet. Everything derived is memoised,
 * because the memoised groups compare their props by identity.
 */
import './source-lines.css';
import { isPlainObject } from '@ui-base/records/plain-object';
import { type CSSProperties, useEffect, useMemo, useRef, useState } from 'react';
import { centerInView } from '../../annotations/center-in-view';
import { rangeFromSourceOffsets } from '../../annotations/dom-text';
import { useAnnotationHighlights } from '../../annotations/use-annotation-highlights';
import { useSearchHandle } from '../../annotations/use-search-handle';
import { useSelectionEmitter } from '../../annotations/use-selection-emitter';
import { PartialNote } from '../../chrome/partial-note';
import { viewerTranslator } from '../../config/viewer-labels';
import type { ContentViewerProps } from '../../viewer-props';
import type { EmitSelection, ViewerAnnotation } from '../../viewer-selection';
import type { LineColors } from './line-colors';
import { LINES_PER_GROUP, LineGroup, type LineGroupData } from './line-group';
import { findLineMatches, type LineHit } from './line-matches';

interface SourceLinesProps {
  viewer: ContentViewerProps;
  /** The viewer's class name, which the names of the parts start with. */
  block: string;
  /** Absent while loading and after a failure. */
  text: string | undefined;
  showLineNumbers: boolean;
  colors?: LineColors;
  emitSelection: EmitSelection | undefined;
}

const GROUPS_PER_SLICE = 10;
/** Groups beyond these mount only when they come into view, which bounds the page's memory. */
const MAX_PREMOUNTED_GROUPS = 20_000 / LINES_PER_GROUP;

/** The rows of the code and text viewers, with their search, annotations and selection. */
export function SourceLines({
  viewer,
  block,
  text,
  showLineNumbers,
  colors,
  emitSelection,
}: SourceLinesProps) {
  const { admission, annotations, fileType, locale, onViewerStateChange, registerHandle } = viewer;
  const translate = viewerTranslator(locale);
  const rootRef = useRef<HTMLDivElement>(null);
  const partial = admission.mode === 'partial';

  // No text gives no lines, but an empty text gives one empty line, because `split` returns
  // `['']`.
  const lines = useMemo(() => text?.split('\n') ?? [], [text]);
  const groups = useMemo(() => groupLines(lines), [lines]);
  // At 25 lines a group, at most 800 groups are mounted in advance.
  const mountedGroups = useGrowingCount(Math.min(groups.length, MAX_PREMOUNTED_GROUPS));

  // Copying takes the text from here, since the page may lack the rows of distant groups.
  const handle = useMemo(() => ({ getText: () => text ?? '' }), [text]);
  const [query, setQuery] = useState('');
  const hits = useMemo(() => findLineMatches(lines, query), [lines, query]);
  const hitsByGroup = useMemo(() => groupHits(hits), [hits]);
  const total = hits.length;
  // The hook returns an index into `hits`; without hits the lookup gives `undefined`, and nothing
  // is marked as current.
  const currentHit =
    hits[
      useSearchHandle({
        query,
        setQuery,
        total,
        partial,
        viewMode: 'source',
        handle,
        onViewerStateChange,
        registerHandle,
      })
    ];
  // By the time this runs, the group of the current hit has rendered its mark in the same commit,
  // even if it was far away. A new search creates new hit objects, so the effect runs again for a
  // hit at the same place.
  useEffect(() => {
    const root = rootRef.current;
    const mark = currentHit && root?.querySelector('mark.is-current');
    if (root && mark) centerInView(root, mark.getBoundingClientRect());
  }, [currentHit]);

  // Annotations and selections are both expressed as offsets into the source text, not as
  // positions in the page, where gutters and missing rows would distort them.
  useAnnotationHighlights({ annotations, resolveRange: resolveSourceAnnotation, rootRef });
  useSelectionEmitter({ emitSelection, fileType, mode: 'source', rootRef, sourceText: text });

  // The gutter's width follows from the digits of the last line number: 1,200 lines give 4.
  return (
    <>
      {partial && (
        <PartialNote
          block={block}
        >{`${translate('text.partial')} ${translate('search.partial')}`}</PartialNote>
      )}
      {/* A click would otherwise focus the panel around the rows, which Home and End can't scroll. */}
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll the text */}
      <div ref={rootRef} className={`${block}__scroll`} tabIndex={0}>
        <div
          className={`${block}__lines`}
          style={{ '--gutter-digits': String(lines.length).length } as CSSProperties}
        >
          {groups.map((group, index) => (
            <LineGroup
              key={group.firstLine}
              block={block}
              group={group}
              mounted={index < mountedGroups}
              showLineNumbers={showLineNumbers}
              colors={colors}
              hits={hitsByGroup.get(index)}
              currentHit={currentHit && groupIndexOf(currentHit) === index ? currentHit : undefined}
            />
          ))}
        </div>
      </div>
    </>
  );
}

/** Counts up to `target` one slice per task, so that mounting a long file never blocks the page. */
function useGrowingCount(target: number): number {
  // The count isn't reset when the text changes, so groups added to a growing file continue from
  // those already mounted.
  const [count, setCount] = useState(0);
  useEffect(() => {
    // The count may pass the target: 3 groups are done after one step to 10, and 800 groups take
    // 80 steps.
    if (count >= target) return;
    // The first screen gets a head start.
    const timer = setTimeout(() => setCount(count + GROUPS_PER_SLICE), count === 0 ? 150 : 16);
    // Clears the pending step on unmount or when the target changes, so that only one timer runs
    // at a time.
    return () => clearTimeout(timer);
  }, [count, target]);
  return count;
}

/**
 * Records where each line starts in the joined text: `ab`, an empty line and `cd` start at 0, 3
 * and 4.
 */
function groupLines(lines: readonly string[]): LineGroupData[] {
  const groups: LineGroupData[] = [];
  let start = 0;
  for (const [index, text] of lines.entries()) {
    // Index 0 opens the first group, so the `at(-1)!` below always finds one.
    if (index % LINES_PER_GROUP === 0) groups.push({ firstLine: index, lines: [] });
    groups.at(-1)!.lines.push({ text, start });
    // The extra 1 stands for the line break that `split` removed. Without it, offsets would drift
    // by one per line.
    start += text.length + 1;
  }
  return groups;
}

/**
 * Keeps the hits of a group in text order. A group without hits has no entry and gets `undefined`
 * each time, so a new query doesn't rerender it.
 */
function groupHits(hits: readonly LineHit[]): Map<number, LineHit[]> {
  const byGroup = new Map<number, LineHit[]>();
  for (const hit of hits) {
    const index = groupIndexOf(hit);
    if (!byGroup.has(index)) byGroup.set(index, []);
    byGroup.get(index)!.push(hit);
  }
  return byGroup;
}

/**
 * Must agree with the cuts in `groupLines`: line index 60 belongs to group 2, which covers 50 to
 * 74.
 */
function groupIndexOf({ lineIndex }: LineHit): number {
  return Math.floor(lineIndex / LINES_PER_GROUP);
}

/**
 * The host supplies the anchor in any shape, so one without numeric `start` and `end` resolves to
 * no range instead of throwing.
 */
function resolveSourceAnnotation(root: HTMLElement, { anchor }: ViewerAnnotation): Range | undefined {
  if (!isPlainObject(anchor) || typeof anchor.start !== 'number' || typeof anchor.end !== 'number')
    return undefined;
  return rangeFromSourceOffsets(root, anchor.start, anchor.end);
}
