/*
 * Draws a slider with one thumb from plain elements and keeps no state of its own. Pointer
 * positions and key presses become numbers inside the range that `sliderScale` fills in and go out
 * through `onChange`. The thumb moves only once the parent passes the new number back as `value`.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import type { CSSProperties, KeyboardEvent, PointerEvent, ReactNode } from 'react';
import { type SliderRange, sliderScale } from './slider-scale';

export interface ParamsSliderProps extends SliderRange {
  value?: number;
  onChange?(value: number): void;
  disabled?: boolean;
  ariaLabel?: string;
  formatTooltip?(value: number): ReactNode;
}

export function ParamsSlider({
  value,
  onChange,
  disabled = false,
  ariaLabel,
  formatTooltip,
  ...range
}: ParamsSliderProps) {
  const block = useBlockClass('sender-params-config-slider-config-slider');
  const { min, max, step, snap } = sliderScale(range);
  // A missing or non-finite value is drawn at `min`.
  const shown = snap(value);
  // A value of 50 between 0 and 200 gives 25. Equal ends would give 0 / 0, hence the fixed 0.
  const percent = max > min ? ((shown - min) / (max - min)) * 100 : 0;

  const moveTo = ({ currentTarget, clientX }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect();
    // In a range of 0 to 100, 30px into a 120px track gives 25. A captured pointer may lie outside
    // the track, and `snap` clamps that.
    if (width > 0) onChange?.(snap(min + ((clientX - left) / width) * (max - min)));
  };
  const onPointerDown = (event: PointerEvent) => {
    if (disabled || event.button !== 0) return;
    // Moves count only while the pointer is captured, so hovering changes nothing.
    event.currentTarget.setPointerCapture(event.pointerId);
    moveTo(event);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const [less, more] = [snap(shown - step), snap(shown + step)];
    const targets: Record<string, number> = {
      ArrowLeft: less,
      ArrowDown: less,
      ArrowRight: more,
      ArrowUp: more,
      Home: min,
      End: max,
    };
    const target = targets[event.key];
    if (disabled || target === undefined) return;
    // Reached only for handled keys, so Tab keeps its default.
    event.preventDefault();
    onChange?.(target);
  };

  return (
    <div
      role="slider"
      tabIndex={disabled ? -1 : 0}
      aria-label={ariaLabel}
      aria-disabled={disabled}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={shown}
      aria-valuetext={String(shown)}
      className={`${block}--mobile-slider`}
      style={{ '--percent': `${percent}%` } as CSSProperties}
      onPointerDown={onPointerDown}
      onPointerMove={(event) => event.currentTarget.hasPointerCapture(event.pointerId) && moveTo(event)}
      onKeyDown={onKeyDown}
    >
      <div className={`${block}--rail`}>
        <div className={`${block}--bar`} />
      </div>
      <Tooltip content={formatTooltip?.(shown) ?? String(shown)}>
        <div className={`${block}--thumb`} />
      </Tooltip>
    </div>
  );
}
