/*
 * Keeps the user's choice between preview and source, together with what the running viewer
 * reports about its modes and its handle. The choice and the report are each stored with the
 * identity they belong to, so both start over when it changes, and late calls made for an earlier
 * identity are ignored. Until a report arrives, only a directory's markdown summary can offer the
 * switch.
 */
import type { ViewerHandle } from '@agent-ui/file-viewer/viewer-handle';
import { useMemo, useState } from 'react';
import type { PreviewViewMode } from '../model/preview-action';
import { detectMediaKind } from '../model/source-kind';
import type { ViewerReports } from '../model/viewer-settings';
import type { TabSelection } from './use-displayed-tab';

export interface ViewModes {
  viewMode: PreviewViewMode;
  setViewMode(mode: PreviewViewMode): void;
  canSwitchView: boolean;
  /** Whether the view can switch is not known yet. */
  pending: boolean;
  reports: ViewerReports;
  getViewerHandle(): ViewerHandle | null;
}

export function useViewModes({ tab, file, modeIdentity, contextIdentity }: TabSelection): ViewModes {
  const [choice, setChoice] = useState({ modeIdentity, viewMode: 'preview' as PreviewViewMode });
  // Setting state during the render makes React repeat it before any child renders, so no child
  // gets the old mode with the new file. The level is not part of this identity, so changing it
  // alone keeps the mode.
  if (choice.modeIdentity !== modeIdentity) setChoice({ modeIdentity, viewMode: 'preview' });

  const [reported, setReported] = useState<{ contextIdentity: string; hasBothModes?: boolean }>({
    contextIdentity,
  });
  if (reported.contextIdentity !== contextIdentity) setReported({ contextIdentity });

  // The handle lives in a closure, so registering one causes no render. Each context identity gets
  // its own closure, so an old viewer that unmounts late clears only its own handle.
  const { reports, getViewerHandle } = useMemo(() => {
    let handle: ViewerHandle | null = null;
    const reports: ViewerReports = {
      onHandleChange(next) {
        handle = next;
      },
      onViewModesChange(modes) {
        // An empty list or a single mode gives false, which also ends the pending state.
        const hasBothModes = ['preview', 'source'].every((mode) => modes.some(({ value }) => value === mode));
        setReported((last) =>
          last.contextIdentity !== contextIdentity || last.hasBothModes === hasBothModes
            ? last
            : { contextIdentity, hasBothModes },
        );
      },
    };
    return { reports, getViewerHandle: () => handle };
  }, [contextIdentity]);

  // A directory's summaries are always markdown, so their switch need not wait for the viewer.
  const isSummary =
    tab.kind === 'directory' && file?.source.fileType === 'markdown' && Boolean(file.source.content);
  const hasBothModes = reported.hasBothModes ?? isSummary;
  return {
    viewMode: choice.viewMode,
    setViewMode: (viewMode) =>
      setChoice((last) => (last.modeIdentity === modeIdentity ? { modeIdentity, viewMode } : last)),
    canSwitchView: hasBothModes && file !== undefined && !detectMediaKind(file.source),
    pending: reported.hasBothModes === undefined && !isSummary,
    reports,
    getViewerHandle,
  };
}
