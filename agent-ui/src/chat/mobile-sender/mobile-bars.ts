/*
 * Turns recent voice levels into bar heights and opacities, computing the left half up to the
 * middle and mirroring it.
 */
import { clamp } from '@ui-base/numbers/clamp';
import { interpolate } from '../voice/audio/samples';
import { mean } from '../voice/dictation/level-meter';

const LAST_POSITION = 12;
const RESTING_HEIGHT = 6;

const unit = (value: number) => clamp(value, 0, 1);

/** Returns 25 bars that mirror around the middle one, which shows the newest level. */
export function computeMobileBars(allLevels: readonly number[], isCancelling: boolean) {
  const levels = allLevels.slice(-10);
  const loudness =
    0.68 * unit((Math.max(0, ...levels) - 0.02) / 0.22) + 0.32 * unit((mean(levels) - 0.014) / 0.14);
  // Position 0 is the outer edge and 12 the middle. In silence the edge amplitude is 0.16 × 0.14,
  // giving height 6, and the middle one is 0.14, giving 9; cancelling makes each bar 6.
  const half = Array.from({ length: LAST_POSITION + 1 }, (_, position) => {
    const fraction = position / LAST_POSITION;
    const weight = 0.16 + 0.84 * fraction ** 0.82;
    const local = unit((interpolate(levels, fraction * (levels.length - 1)) - 0.012) / 0.18);
    const amplitude = isCancelling ? 0 : unit(weight * (0.14 + 0.3 * loudness + 0.56 * local));
    return {
      height: Math.round(RESTING_HEIGHT + 22 * amplitude),
      opacity: unit(0.22 + 0.22 * weight + 0.4 * local),
    };
  });
  // The middle bar is left out of the mirrored part: 13 + 12 = 25.
  return [...half, ...half.slice(0, -1).reverse()];
}
