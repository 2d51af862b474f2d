/*
 * Draws a scrolling column of options numbered from 0, each written with two digits. A click or a
 * turn of the wheel reports a value through `onChoose`; when the parent passes it back as `value`,
 * the layout effect scrolls its cell to the top. `settledAt` links the two directions, as it tells
 * `chooseTopCell` which way the wheel has moved since the last scroll made here. Arrow keys, Home
 * and End move only focus and scroll position, and choose nothing.
 */
import { useTimer } from '@ui-base/controls/floating/use-timer';
import { classNames } from '@ui-base/text/class-names';
import { twoDigits } from '@ui-base/text/two-digits';
import { prefersReducedMotion } from '@ui-base/theme/reduced-motion';
import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';

interface TimePickerListProps {
  label: string;
  /**
   * At least 2, because the height of a step is found by dividing by `count - 1`.
   */
  count: number;
  value: number;
  onChoose(value: number): void;
}

const SNAP_DELAY_MS = 100;

/**
 * One column. The selected cell is scrolled to the top, and the wheel selects the cell that ends up there.
 */
export function TimePickerList({ label, count, value, onChoose }: TimePickerListProps) {
  const column = useRef<HTMLDivElement>(null);
  /** The target of our last programmatic scroll, if any. */
  const settledAt = useRef<number>(undefined);
  const snap = useTimer();

  const scrollTo = (index: number) => {
    const element = column.current;
    const cell = element?.querySelectorAll<HTMLElement>('[role="option"]')[index];
    if (!element || !cell) return;
    // The first scroll jumps, so a newly opened column shows its value without sliding there.
    const isCalm = settledAt.current === undefined || prefersReducedMotion();
    settledAt.current = cell.offsetTop;
    element.scrollTo?.({ top: cell.offsetTop, behavior: isCalm ? 'instant' : 'smooth' });
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another value moves the column
  useLayoutEffect(() => {
    // A wheel choice still waiting would be worked out for the old value, so it is dropped.
    snap.stop();
    scrollTo(value);
  }, [value]);

  const chooseTopCell = () => {
    const element = column.current;
    if (!element) return;
    const step = (element.scrollHeight - element.clientHeight) / (count - 1);
    // A column that does not overflow has nothing to scroll, and dividing by a step of 0 would
    // give no usable position.
    if (step <= 0) return;
    const isDown = element.scrollTop > (settledAt.current ?? 0);
    // Zoomed pages scroll to fractional pixels, which must not count as a step.
    const position = Number((element.scrollTop / step).toFixed(1));
    // Rounds in the direction of travel, so a small turn is enough for the next cell. With a step
    // of 24 and a column settled at 48, scrolling to 55 gives 2.3 and chooses 3, while 41 gives
    // 1.7 and chooses 1. A drift to 48.5 gives 2.0 and stays at 2.
    const index = isDown ? Math.ceil(position) : Math.floor(position);
    if (index < count && index !== value) onChoose(index);
  };

  const onKeyDown = (event: KeyboardEvent<HTMLDivElement>) => {
    const cells = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="option"]')];
    const index = cells.indexOf(event.target as HTMLElement);
    // The arrows wrap around: in a column of 24, down from 23 leads to 0 and up from 0 leads to
    // 23.
    const targets: Record<string, number> = {
      Home: 0,
      End: count - 1,
      ArrowDown: (index + 1) % count,
      ArrowUp: (index + count - 1) % count,
    };
    const target = targets[event.key];
    if (target === undefined) return;
    event.preventDefault();
    // `scrollTo` places the cell at the top, so the browser must not scroll on focus as well.
    cells[target]?.focus({ preventScroll: true });
    scrollTo(target);
  };

  return (
    <div
      ref={column}
      className="kx-time-picker__list"
      onWheel={() => snap.start(chooseTopCell, SNAP_DELAY_MS)}
    >
      <div role="listbox" aria-label={label} onKeyDown={onKeyDown}>
        {Array.from({ length: count }, (_, i) => (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: the index is the value
            key={i}
            type="button"
            role="option"
            aria-selected={i === value}
            tabIndex={i === value ? 0 : -1}
            className={classNames('kx-time-picker__cell', i === value && 'kx-time-picker__cell--selected')}
            onClick={() => onChoose(i)}
          >
            {twoDigits(i)}
          </button>
        ))}
      </div>
    </div>
  );
}
