import { clamp } from '@ui-base/numbers/clamp';
import { commonPrefixLength } from './common-prefix-length';

export interface SmoothTextOptions {
  enable?: boolean;
  /** A first text longer than this is shown at once. */
  maxFirstTextSmoothSize?: number;
  /** Keeps typing to the end after `enable` has been switched off. */
  trailingSmooth?: boolean;
  pause?: boolean;
  /** In characters per second. */
  maxSpeed?: number;
  /** The lag, in characters, at which the speed holds steady. */
  expectedBufferSize?: number;
  elasticCoefficient?: number;
  tickDuration?: number;
  /** In characters per millisecond. */
  initialSpeed?: number;
  /** Where typing resumes when the text is replaced. */
  breakMode?: 'prefix' | 'start' | 'end';
  onSmoothFinished?(): void;
  onUpdate?(update: { text: string; speed: number }): void;
  onTextBreak?(change: { prevText: string; currentText: string }): void;
}

export interface Typewriter {
  /** The fractional number of characters shown. */
  cursor: number;
  speed: number;
}

export const TICK_MS = (1000 / 60) * 2;
export const INITIAL_SPEED = 20 / 1000;

export function advanceTypewriter(
  { cursor, speed }: Typewriter,
  length: number,
  options: SmoothTextOptions,
): Typewriter {
  const {
    tickDuration = TICK_MS,
    expectedBufferSize = 15,
    elasticCoefficient = 1 / 700 / 1000,
    maxSpeed = Infinity,
  } = options;
  const lag = Math.max(length, 2 * expectedBufferSize) - cursor;
  const wanted = speed + tickDuration * elasticCoefficient * (lag - expectedBufferSize);
  // Braking all the way to zero would leave the last characters of a text unshown for good.
  const slowest = Math.min(options.initialSpeed ?? INITIAL_SPEED, INITIAL_SPEED) / 2;
  const limited = clamp(wanted, slowest, maxSpeed / 1000);
  return { cursor: Math.min(length, cursor + limited * tickDuration), speed: limited };
}

/** Returns the state for a text that doesn't continue the previous one. */
export function resumeTypewriter(previous: string, text: string, options: SmoothTextOptions): Typewriter {
  const speed = options.initialSpeed ?? INITIAL_SPEED;
  if (options.breakMode === 'start') return { cursor: 0, speed };
  if (options.breakMode === 'end') return { cursor: Math.max(text.length - 1, 0), speed };
  return { cursor: Math.max(commonPrefixLength(previous, text), 1), speed };
}

/** Returns the text up to the cursor, never ending inside a surrogate pair. */
export function shownText(text: string, cursor: number): string {
  const length = Math.floor(cursor);
  const splitsPair = (text.codePointAt(length - 1) ?? 0) > 0xffff;
  return text.slice(0, length + Number(splitsPair));
}
