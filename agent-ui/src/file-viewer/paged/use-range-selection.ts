import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect } from 'react';
import { selectedRangeIn } from '../annotations/use-selection-emitter';
import type { EmitSelection, ViewerSelection } from '../viewer-selection';

/** Reports the text selection inside `root`, at most once a frame, in the form that `describe` gives it. */
export function useRangeSelection(
  root: HTMLElement | null | undefined,
  emitSelection: EmitSelection | undefined,
  describe: (range: Range) => ViewerSelection | null,
): void {
  const describeLatest = useStableCallback(describe);
  useEffect(() => {
    if (!root || !emitSelection) return;
    let frame = 0;
    const onChange = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => {
        const range = selectedRangeIn(root);
        emitSelection(range ? describeLatest(range) : null);
      });
    };
    document.addEventListener('selectionchange', onChange);
    return () => {
      document.removeEventListener('selectionchange', onChange);
      cancelAnimationFrame(frame);
      emitSelection(null);
    };
  }, [root, emitSelection, describeLatest]);
}
