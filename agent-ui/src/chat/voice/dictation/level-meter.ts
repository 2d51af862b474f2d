/*
 * Condenses each spectrum into one bar between 0 and 1 and keeps a row of twenty. The noise floor
 * and the ceiling adapt from call to call, so a meter belongs to one recording.
 */
import { clamp } from '@ui-base/numbers/clamp';

const BAR_COUNT = 20;
const BINS_PER_GROUP = 6;

export const SILENT_BARS: readonly number[] = Array(BAR_COUNT).fill(0);

export const mean = (values: readonly number[]): number =>
  values.reduce((sum, value) => sum + value, 0) / (values.length || 1);

/** Turns spectra into a scrolling row of bars, scaled between the room's noise and the loudest recent sound. */
export class LevelMeter {
  #bars = SILENT_BARS;
  #count = 0;
  #floor = 0;
  #ceiling = 84;
  #previous = 0;

  add(bins: Uint8Array): readonly number[] {
    const groups = SILENT_BARS.map((_, index) =>
      mean([...bins.subarray(index * BINS_PER_GROUP, (index + 1) * BINS_PER_GROUP)]),
    );
    const average = mean(groups);
    const peak = Math.max(...groups);
    const level = 0.38 * average + 0.62 * peak;
    // The floor drops to a quieter level at once but rises slowly: from 0, a level of 50 lifts it
    // to 4.
    this.#floor = Math.min(0.92 * this.#floor + 0.08 * level, level);
    this.#ceiling = Math.max(1.12 * level, 0.94 * this.#ceiling, 56);

    // The wobble shows that the recording runs even in silence.
    const wobble = 0.02 + (0.025 * (Math.sin(0.72 * this.#count) + 1)) / 2;
    const bar = Math.max(this.#barLevel(0.42 * average + 0.58 * peak), wobble);
    this.#previous = bar;
    this.#count += 1;
    // Both branches build a new array, so the shared silent row stays all zeros.
    this.#bars =
      this.#count <= BAR_COUNT ? this.#bars.with(-this.#count, bar) : [...this.#bars.slice(1), bar];
    return this.#bars;
  }

  #barLevel(magnitude: number): number {
    if (magnitude < this.#floor + 1.5) return 0;
    const range = Math.max(42, this.#ceiling - this.#floor);
    // With magnitude 50, floor 4 and ceiling 78.96, this gives about 0.52. After a previous bar of
    // 0, the jitter is capped at 0.1 and the result is about 0.49.
    const scaled = clamp((magnitude - this.#floor) / (1.18 * range), 0, 1);
    const jitter = Math.min(0.42 * Math.abs(scaled - this.#previous), 0.1);
    return Math.min(scaled ** 1.45 + jitter, 1);
  }
}
