import { useLayoutEffect } from 'react';
import type { ViewerProgress } from './viewer-props';

/** Keeps the loading overlay over a viewer while `active` is true. */
export function useRendererLoading(
  onLoadingChange: ((progress: ViewerProgress | null) => void) | undefined,
  active: boolean,
  { phase = 'render', label = '', value, estimated = true }: Partial<ViewerProgress> = {},
): void {
  // A layout effect, so that the overlay and the content change in the same frame.
  useLayoutEffect(() => {
    onLoadingChange?.(active ? { phase, label, value, estimated } : null);
  }, [onLoadingChange, active, phase, label, value, estimated]);
}
