/*
 * Tracks one press at a time. `press` stores the starting height, which makes an effect listen on
 * the window until release, blur or `reset`.
 */
import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Measured upwards from the press: from 700, moving to 640 is 60 and cancels, while sliding back
 * to 650 is 50 and withdraws that.
 */
const CANCEL_DISTANCE = 56;

/** Follows a press on the talk button until the pointer is released anywhere. Sliding up asks to cancel. */
export function useTalkHold(onRelease: (isCancelled: boolean) => void) {
  const [pressedAt, setPressedAt] = useState<number>();
  const [isCancelling, setCancelling] = useState(false);
  const reset = () => {
    setPressedAt(undefined);
    setCancelling(false);
  };
  // Sees the latest `isCancelling` without restarting the effect; `reset` does not alter the value
  // this render holds.
  const release = useEffectEvent(() => {
    reset();
    onRelease(isCancelling);
  });

  useEffect(() => {
    if (pressedAt === undefined) return;
    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener(
      'pointermove',
      ({ clientY }) => setCancelling(pressedAt - clientY > CANCEL_DISTANCE),
      { signal },
    );
    for (const type of ['pointerup', 'pointercancel', 'blur'])
      window.addEventListener(type, () => release(), { signal });
    return () => listeners.abort();
  }, [pressedAt]);

  return { isHolding: pressedAt !== undefined, isCancelling, press: setPressedAt, reset };
}
