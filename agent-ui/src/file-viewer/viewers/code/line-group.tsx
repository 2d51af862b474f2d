/*
 * Renders a fixed-size run of source lines and adds detail in stages, so that a long file stays
 * cheap. The wrapper is always there, the rows come when the parent mounts them or the group needs
 * detail, and colours and search marks come only with detail. Colours start with what `LineColors`
 * knows at once and are replaced when the worker answers. Memoisation spares groups whose props
 * keep their identity.
 */
import { useHasBeenNear } from '@ui-base/state/use-has-been-near';
import { type CSSProperties, memo, startTransition, useEffect, useMemo, useRef, useState } from 'react';
import { CodeText } from './code-text';
import type { LineColors, LineSegments } from './line-colors';
import type { LineHit } from './line-matches';

/**
 * Serves as the unit of mounting, of colour requests and of search grouping, so `firstLine` must
 * be a multiple of it.
 */
export const LINES_PER_GROUP = 25;

export interface LineGroupData {
  firstLine: number;
  /**
   * `start` is the line's offset in the whole text; it becomes `data-source-start` and the row's
   * key.
   */
  lines: { text: string; start: number }[];
}

interface LineGroupProps {
  block: string;
  group: LineGroupData;
  /** Mounts the rows even while the group is far from the viewport. */
  mounted: boolean;
  showLineNumbers: boolean;
  colors: LineColors | undefined;
  hits: readonly LineHit[] | undefined;
  /**
   * Set only for the group that holds the hit, so moving to another hit rerenders just the groups
   * it leaves and enters.
   */
  currentHit: LineHit | undefined;
}

/** A run of rows that the browser skips while it is out of view. Colours and marks wait until it comes near. */
export const LineGroup = memo(function LineGroup({
  block,
  group: { firstLine, lines },
  mounted,
  showLineNumbers,
  colors,
  hits,
  currentHit,
}: LineGroupProps) {
  const elementRef = useRef<HTMLDivElement>(null);
  const hasBeenNear = useHasBeenNear(elementRef);
  const isDetailed = hasBeenNear || currentHit !== undefined || firstLine < 2 * LINES_PER_GROUP;
  // Without `colors` the hook requests nothing, so distant groups cause no tokenising work.
  const segments = useSegments(isDetailed ? colors : undefined, firstLine, lines);
  // The current hit is recognised by identity, so `currentHit` must be an object out of `hits`,
  // not a copy.
  const decorationsOf = (lineIndex: number) =>
    hits
      ?.filter((hit) => hit.lineIndex === lineIndex)
      .map((hit) => ({
        ...hit,
        className: hit === currentHit ? `${block}__hit is-current` : `${block}__hit`,
      }));

  // The wrapper exists even without rows, since the hook needs an element to observe. The style
  // sheet gets the row count through `--line-count`.
  return (
    <div
      ref={elementRef}
      className={`${block}__group`}
      data-first-line={firstLine + 1}
      data-last-line={firstLine + lines.length}
      style={{ '--line-count': lines.length } as CSSProperties}
    >
      {(mounted || isDetailed) &&
        lines.map(({ text, start }, index) => (
          <div key={start} className={`${block}__line`} data-line={firstLine + index + 1}>
            {showLineNumbers && (
              <span className={`${block}__gutter`} aria-hidden="true">
                {firstLine + index + 1}
              </span>
            )}
            <span className={`${block}__content`} data-source-start={start}>
              <CodeText
                text={text}
                segments={segments?.[index]}
                decorations={isDetailed ? decorationsOf(firstLine + index) : undefined}
              />
              {/* An empty row needs a line break, or copying would drop it. */}
              {text === '' && <br />}
            </span>
          </div>
        ))}
    </div>
  );
});

/**
 * Picks the best colours available now: the worker's answer if it fits these lines, otherwise the
 * immediate ones. Rows beyond the immediate head have no segments and show as plain text.
 */
function useSegments(
  colors: LineColors | undefined,
  firstLine: number,
  lines: LineGroupData['lines'],
): LineSegments | undefined {
  const immediate = useMemo(() => colors?.immediate(firstLine, LINES_PER_GROUP), [colors, firstLine]);
  // The answer is stored with the colours and lines it was made for, so that a later render can
  // tell whether it still applies.
  const [answer, setAnswer] = useState<{
    colors: LineColors;
    lines: LineGroupData['lines'];
    segments: LineSegments;
  }>();
  // The request does nothing if the immediate colours are final. A transition keeps arriving
  // colours from holding up typing or scrolling.
  useEffect(() => {
    colors?.request(firstLine, LINES_PER_GROUP, (segments) =>
      startTransition(() => setAnswer({ colors, lines, segments })),
    );
  }, [colors, firstLine, lines]);
  if (!answer || !colors) return immediate;
  // When the file goes on below, the lines keep their colours until the new ones are there.
  const isCurrent = answer.colors === colors || hasSameText(answer.lines, lines);
  return isCurrent ? answer.segments : immediate;
}

/**
 * Ignores `start`, as colours depend on the text alone here. The last group of a growing file
 * fails the test once it gains a line.
 */
const hasSameText = (before: LineGroupData['lines'], after: LineGroupData['lines']) =>
  before.length === after.length && before.every(({ text }, index) => text === after[index]?.text);
