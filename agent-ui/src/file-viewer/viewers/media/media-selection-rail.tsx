/*
 * Lets the user mark time ranges by clicking on a track, and reports them in seconds together with
 * their rectangles on screen. A first click stores a pending start, and a second one turns it into
 * a range that is merged with the others. Adding and removing both go through `change`, which
 * updates the state and calls onChange. A pending start is not reported, because it is no range
 * yet.
 */
import { clamp } from '@ui-base/numbers/clamp';
import { type MouseEvent, useRef, useState } from 'react';
import type { ViewerTranslator } from '../../config/viewer-labels';
import type { SelectionRect } from '../../viewer-selection';
import { mergeMediaRanges, type TimeRange } from './media-ranges';

interface MediaSelectionRailProps {
  block: string;
  /**
   * In seconds. It must be above 0, because positions on the track are divided by it.
   */
  duration: number;
  translate: ViewerTranslator;
  /** `rects` are where the ranges are on screen. */
  onChange(ranges: TimeRange[], rects: SelectionRect[]): void;
}

/** A track under the player: two clicks mark a range, and a click on one of its markers removes it. */
export function MediaSelectionRail({ block, duration, translate, onChange }: MediaSelectionRailProps) {
  const railRef = useRef<HTMLButtonElement>(null);
  const [ranges, setRanges] = useState<TimeRange[]>([]);
  const [pendingStart, setPendingStart] = useState<number>();
  const percent = (seconds: number) => `${(seconds / duration) * 100}%`;

  // Measures the rail at the moment of the change, so the rectangles do not follow later scrolling
  // or resizing. With a rail at x 100 that is 400 wide and a duration of 200, the range from 50 to
  // 100 gets x 200 and width 100.
  function change(next: TimeRange[]): void {
    const { x, y, width, height } = railRef.current!.getBoundingClientRect();
    const pixels = (seconds: number) => (seconds / duration) * width;
    setRanges(next);
    onChange(
      next,
      next.map(({ start, end }) => ({ x: x + pixels(start), y, width: pixels(end - start), height })),
    );
  }

  function markTime({ currentTarget, clientX, detail }: MouseEvent): void {
    const { left, width } = currentTarget.getBoundingClientRect();
    // A click that comes from the keyboard has no position.
    if (width <= 0 || detail === 0) return;
    const time = clamp((clientX - left) / width, 0, 1) * duration;
    // The second click clears the pending start even if it hits the same time and so adds no
    // range. The condition below still sees the value of this render, because setting state does
    // not change the constant.
    setPendingStart(pendingStart === undefined ? time : undefined);
    if (pendingStart !== undefined && time !== pendingStart) {
      // The second click may lie before the first, since merging puts the two ends in order. With
      // a range from 10 to 20, clicks at 30 and then 15 leave one range from 10 to 30.
      change(mergeMediaRanges([...ranges, { start: pendingStart, end: time }]));
    }
  }

  return (
    <div className={`${block}__selection`} data-selection-active="true">
      <p className={`${block}__selection-hint`}>
        {translate(pendingStart === undefined ? 'media.selectionStart' : 'media.selectionEnd')}
      </p>
      <div className={`${block}__selection-track`}>
        <button
          ref={railRef}
          type="button"
          className={`${block}__selection-rail`}
          aria-label="Media range selection"
          data-selection-rail=""
          onClick={markTime}
        />
        {ranges.map(({ start, end }, index) => (
          <div
            key={start}
            className={`${block}__selection-range`}
            style={{ left: percent(start), width: percent(end - start) }}
            data-selection-range={index}
          >
            {['start', 'end'].map((side) => (
              <button
                key={side}
                type="button"
                className={`${block}__selection-marker is-${side}`}
                aria-label={`Remove range ${index + 1} ${side}`}
                onClick={() => change(ranges.toSpliced(index, 1))}
              />
            ))}
          </div>
        ))}
        {pendingStart !== undefined && (
          <button
            type="button"
            className={`${block}__selection-pending`}
            style={{ left: percent(pendingStart) }}
            aria-label="Cancel pending range start"
            onClick={() => setPendingStart(undefined)}
          />
        )}
      </div>
    </div>
  );
}
