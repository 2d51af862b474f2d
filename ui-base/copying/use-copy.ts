/*
 * Gives a component a `copy` function and the outcome of its latest copy. A single state holds
 * that outcome, so `copied` and `failed` can't both be true.
 */
import { useMounted } from '@ui-base/state/use-mounted';
import { useCallback, useEffect, useRef, useState } from 'react';
import { copyText } from './copy-text';

/** `copied` stays true for the reset delay, and `failed` until the next success. */
export function useCopy(resetDelayMs = 1000) {
  const [outcome, setOutcome] = useState<'copied' | 'failed'>();
  const mounted = useMounted();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const copy = useCallback(
    async (text: string): Promise<boolean> => {
      const show = (next: 'copied' | 'failed') => {
        // The clipboard can answer after unmounting, when no cleanup would clear a new timer.
        if (!mounted.current) return;
        // Otherwise the timer of an earlier success would erase a later outcome too soon.
        clearTimeout(timer.current);
        setOutcome(next);
        if (next === 'copied') timer.current = setTimeout(() => setOutcome(undefined), resetDelayMs);
      };
      try {
        await copyText(text);
        show('copied');
        return true;
      } catch (error) {
        console.error('无法复制 : ', error);
        show('failed');
        return false;
      }
    },
    [mounted, resetDelayMs],
  );

  return { copied: outcome === 'copied', failed: outcome === 'failed', copy };
}
