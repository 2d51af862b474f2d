/*
 * Resolves the available and current view modes from the adapter, the host's prop and the viewer's
 * reports, and returns a function to change the mode.
 */
import { useEffect, useEffectEvent } from 'react';
import type { ViewerEnvironment } from '../config/viewer-environment';
import type { FileViewerProps } from '../file-viewer-props';
import type { PreviewSession, PreviewSnapshot } from './preview-session';
import { resolveViewModes, type ViewModes } from './view-modes';

const NO_MODES: ViewModes = { available: [], current: undefined };

/** The view mode is the host's if it passes one, and is kept in the viewer state otherwise. */
export function useViewMode(
  session: PreviewSession,
  { work, viewerState }: PreviewSnapshot,
  env: ViewerEnvironment,
  { viewMode: controlled, onViewModeChange }: Pick<FileViewerProps, 'viewMode' | 'onViewModeChange'>,
) {
  const { viewMode: reported, availableViewModes } = viewerState;
  const { available, current } =
    work.state === 'ready'
      ? resolveViewModes(
          work.adapter,
          { env, fileType: work.fileType, mode: work.adapter.mode },
          controlled ?? reported,
          availableViewModes,
        )
      : NO_MODES;
  const isAvailable = (mode: string) => available.some(({ value }) => value === mode);

  // With a controlled mode of "a", a viewer that reports "b" changes nothing by itself: the host
  // is asked, and "a" stays until it passes another. As an effect event this reads the latest
  // props, yet runs only when the report changes.
  const offerToHost = useEffectEvent((mode: string) => {
    if (controlled !== undefined && mode !== controlled && isAvailable(mode)) onViewModeChange?.(mode);
  });
  useEffect(() => {
    if (reported) offerToHost(reported);
  }, [reported]);

  function change(mode: string): void {
    if (mode === current || !isAvailable(mode)) return;
    // A controlled mode isn't stored here, so the view changes only if the host answers the call
    // below.
    if (controlled === undefined) session.onViewerStateChange({ viewMode: mode });
    onViewModeChange?.(mode);
  }

  return { available, current, change };
}
