import { clamp } from '@ui-base/numbers/clamp';

export interface SliderRange {
  min?: number;
  max?: number;
  step?: number;
  /** The number of decimal places. */
  precision?: number;
}

export const finiteOr = (value: number | undefined, fallback: number): number =>
  value !== undefined && Number.isFinite(value) ? value : fallback;

/** Fills in a slider's defaults, and returns them with a function that snaps a number to a step. */
export function sliderScale(range: SliderRange) {
  const min = finiteOr(range.min, 0);
  const max = Math.max(finiteOr(range.max, 100), min);
  const step = Math.max(finiteOr(range.step, 0), 0) || 1;
  const precision = Math.max(finiteOr(range.precision, 0), 0);
  const snap = (value: number | undefined) => {
    const stepped = min + Math.round((finiteOr(value, min) - min) / step) * step;
    return clamp(Number(stepped.toFixed(precision)), min, max);
  };
  return { min, max, step, snap };
}
