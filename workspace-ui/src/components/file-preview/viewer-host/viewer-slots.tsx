/*
 * Gives the file viewer its loading and error views, plus the tab's own confirm and download
 * fallbacks. The two components here read the tab's views and callbacks from context as they
 * render. A changed callback or view thus reaches them without a new component type, which would
 * make React mount them anew.
 */
import type { ErrorSlotProps, ViewerSlots } from '@agent-ui/file-viewer/file-viewer-props';
import { createContext, useContext, useLayoutEffect } from 'react';
import type { PreviewSlots } from '../model/preview-tab';
import { PreviewLoadFailedState, PreviewLoadingState } from '../states/state-views';

/** Lets the slot components stay the same while the tab's views and callbacks change. */
export const ViewerSlotsContext = createContext<{
  slots?: PreviewSlots;
  onLoadingChange?(loading: boolean): void;
}>({});

export function viewerSlotsFor(slots?: PreviewSlots): ViewerSlots {
  return {
    loading: LoadingReporter,
    error: ViewerFailure,
    confirm: slots?.confirmFallback,
    downloadFallback: slots?.downloadFallback,
  };
}

function LoadingReporter() {
  const { slots, onLoadingChange } = useContext(ViewerSlotsContext);
  // The cleanup reports false on unmount. A changed callback gets its own true, after the old one
  // has got its false.
  useLayoutEffect(() => {
    onLoadingChange?.(true);
    return () => onLoadingChange?.(false);
  }, [onLoadingChange]);
  return slots?.loadingFallback ?? <PreviewLoadingState />;
}

function ViewerFailure({ retry }: ErrorSlotProps) {
  const { slots } = useContext(ViewerSlotsContext);
  return <PreviewLoadFailedState fallback={slots?.errorFallback} onRetry={retry} />;
}
