/*
 * Holds back the end of a growing text and reveals it tick by tick. The state pairs a fractional
 * cursor with the text it belongs to; a timer advances the cursor while it is behind, and the
 * shown text follows from both. Effects then report breaks, updates and the finish to the caller.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  advanceTypewriter,
  INITIAL_SPEED,
  resumeTypewriter,
  type SmoothTextOptions,
  shownText,
  TICK_MS,
} from './typewriter';

/** Reveals `text` like a typewriter whose speed follows how far it lags behind. */
export function useSmoothText(text: string, smooth: boolean | SmoothTextOptions = false) {
  const options: SmoothTextOptions = typeof smooth === 'boolean' ? { enable: smooth } : smooth;
  const { enable = false, trailingSmooth = false, pause = false, tickDuration = TICK_MS } = options;
  const [state, setState] = useState(() => ({
    cursor: enable && text.length <= (options.maxFirstTextSmoothSize ?? Infinity) ? 1 : text.length,
    speed: options.initialSpeed ?? INITIAL_SPEED,
    text,
  }));
  const canType = enable || trailingSmooth;
  // Setting state during rendering makes React start over before it shows anything, and the stored
  // text then matches, so this doesn't repeat. A continued text keeps its cursor, while a replaced
  // one gets a new position.
  if (canType && state.text !== text) {
    setState({
      ...(text.startsWith(state.text) ? state : resumeTypewriter(state.text, text, options)),
      text,
    });
  }
  const isBehind = canType && state.cursor < text.length;
  const shown = isBehind ? shownText(text, state.cursor) : text;

  // The timer runs on while chunks arrive. Restarting it for each would starve a fast stream.
  const step = useStableCallback(() =>
    setState((current) => ({ ...current, ...advanceTypewriter(current, current.text.length, options) })),
  );
  useEffect(() => {
    if (!isBehind || pause) return;
    const timer = setInterval(step, tickDuration);
    return () => clearInterval(timer);
  }, [isBehind, pause, tickDuration, step]);

  const previousText = useRef(text);
  const reportBreak = useStableCallback((currentText: string) => {
    const prevText = previousText.current;
    previousText.current = currentText;
    if (options.onTextBreak && !currentText.startsWith(prevText))
      options.onTextBreak({ prevText, currentText });
  });
  useLayoutEffect(() => reportBreak(text), [text, reportBreak]);

  // Speed is kept in characters per millisecond and reported per second, so 0.02 becomes 20.
  const reportUpdate = useStableCallback((current: string) =>
    options.onUpdate?.({ text: current, speed: state.speed * 1000 }),
  );
  useEffect(() => void reportUpdate(shown), [shown, reportUpdate]);

  const reportFinished = useStableCallback(() => options.onSmoothFinished?.());
  // Stays undefined while smoothing is enabled or typing still trails. As the effect depends on
  // this number, a text that grows afterwards is reported as finished again, but a replacement of
  // equal length isn't.
  const finishedLength = !enable && !isBehind ? text.length : undefined;
  useEffect(() => {
    if (finishedLength !== undefined) reportFinished();
  }, [finishedLength, reportFinished]);

  const flushCursor = useStableCallback(() => setState((current) => ({ ...current, cursor: text.length })));
  return { text: shown, flushCursor };
}
