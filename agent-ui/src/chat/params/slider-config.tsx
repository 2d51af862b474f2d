/*
 * Pairs a slider with a number input that show and change the same value. Both report through
 * `change`, which remembers the number and tells the caller, so the control works with or without
 * a `value` from outside.
 */
import './params-config.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { clamp } from '@ui-base/numbers/clamp';
import { classNames } from '@ui-base/text/class-names';
import { InputNumber, type InputNumberProps } from 'antd';
import { type CSSProperties, useState } from 'react';
import { ParamsSlider, type ParamsSliderProps } from './params-slider';
import { finiteOr } from './slider-scale';

export interface SliderConfigProps extends ParamsSliderProps {
  defaultValue?: number;
  /** False hides the number input; an object is passed to it. */
  showInput?: boolean | InputNumberProps<number>;
  className?: string;
  style?: CSSProperties;
}

export function SliderConfig({
  value,
  defaultValue,
  onChange,
  min,
  max,
  step,
  precision,
  disabled,
  ariaLabel,
  showInput = true,
  formatTooltip,
  className,
  style,
}: SliderConfigProps) {
  const block = useBlockClass('sender-params-config-slider-config');
  // Until the user changes it, the value follows `defaultValue`.
  const [chosen, setChosen] = useState<number>();
  // Stands in for a missing default, and is the value reported when the number input is cleared.
  const lowest = finiteOr(min, 0);
  // The caller's `value` wins, then the user's choice. Only the default is clamped here: 150 with
  // a `max` of 100 starts at 100.
  const shown =
    value ?? chosen ?? clamp(finiteOr(defaultValue, lowest), lowest, finiteOr(max, Number.POSITIVE_INFINITY));
  // The choice is stored even when `value` is given, and shows if `value` later becomes undefined.
  const change = (next: number) => {
    setChosen(next);
    onChange?.(next);
  };
  // These props are spread before the shared ones, so they can't replace the range, step or value.
  const input = typeof showInput === 'object' ? showInput : {};

  return (
    <div className={classNames(`${block}--slider-config`, className)} style={style}>
      <ParamsSlider
        value={shown}
        onChange={change}
        min={min}
        max={max}
        step={step}
        precision={precision}
        disabled={disabled}
        ariaLabel={ariaLabel}
        formatTooltip={formatTooltip}
      />
      {showInput && (
        <InputNumber<number>
          aria-label={ariaLabel}
          {...input}
          className={classNames(`${block}--input-number`, input.className)}
          disabled={disabled ?? input.disabled}
          min={min}
          max={max}
          step={step}
          precision={precision}
          controls={false}
          value={shown}
          onChange={(next) => change(next ?? lowest)}
        />
      )}
    </div>
  );
}
