/*
 * Combines the host's switches with the adapter's into one set of toolbar controls.
 */
import { useMemo } from 'react';
import type { ViewerEnvironment } from '../config/viewer-environment';
import type { FileViewerProps } from '../file-viewer-props';
import type { ToolbarCapabilities } from '../viewer-props';
import type { WorkState } from './work-state';

/** The controls that both the host and, once it is ready, the adapter allow. */
export function useCapabilities(
  host: FileViewerProps['capabilities'] = true,
  work: WorkState,
  env: ViewerEnvironment,
  viewMode: string | undefined,
): ToolbarCapabilities {
  const byAdapter =
    work.state === 'ready'
      ? work.adapter.resolveToolbarCapabilities?.({
          env,
          fileType: work.fileType,
          mode: work.adapter.mode,
          viewMode,
        })
      : undefined;
  // A missing entry counts as allowed on either side. With a host value of { zoom: false }, zoom
  // is off whatever the adapter says, and search is left to the adapter.
  const allows = (name: keyof ToolbarCapabilities) =>
    (typeof host === 'boolean' ? host : (host[name] ?? true)) && (byAdapter?.[name] ?? true);

  const download = allows('download');
  const fullscreen = allows('fullscreen');
  const page = allows('page');
  const search = allows('search');
  const zoom = allows('zoom');
  // Depending on the five booleans keeps the object's identity while their values stay equal, so
  // MountedViewer isn't rendered again for it.
  return useMemo(
    () => ({ download, fullscreen, page, search, zoom }),
    [download, fullscreen, page, search, zoom],
  );
}
