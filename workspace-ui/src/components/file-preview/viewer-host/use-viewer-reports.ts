import type { ViewerHandle } from '@agent-ui/file-viewer/viewer-handle';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useLayoutEffect, useMemo, useRef } from 'react';
import type { ViewerReports } from '../model/viewer-settings';

interface ViewerRecorder extends ViewerReports {
  /** Reports that there are no view modes, unless a viewer has reported some. */
  settleViewModes(): void;
}

/** Records what the viewer offers, and passes it to the panel whenever this layer is the one that reports. */
export function useViewerReports(panel: ViewerReports, reports: boolean): ViewerRecorder {
  const recorded = useRef<{ handle?: ViewerHandle | null; modes?: readonly { value: string }[] }>({});
  const passOn = useStableCallback(() => {
    if (!reports) return;
    const { handle, modes } = recorded.current;
    if (handle !== undefined) panel.onHandleChange(handle);
    if (modes) panel.onViewModesChange(modes);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: new callbacks belong to a panel that has heard nothing yet
  useLayoutEffect(passOn, [reports, panel.onHandleChange, panel.onViewModesChange]);

  return useMemo(() => {
    const record = (change: typeof recorded.current) => {
      Object.assign(recorded.current, change);
      passOn();
    };
    return {
      onHandleChange: (handle) => record({ handle }),
      onViewModesChange: (modes) => record({ modes }),
      settleViewModes: () => record({ modes: recorded.current.modes ?? [] }),
    };
  }, [passOn]);
}
