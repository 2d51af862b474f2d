import type { WorkStateName } from '@agent-ui/file-viewer/file-viewer-props';
import type { SyntheticEvent } from 'react';
import type { PreviewViewMode } from '../preview-action';
import type { ViewerReports } from '../tabs/use-view-modes';

/** Which markdown links the panel handles: `anchors` only `#` links, `resources` also links to other files. */
export type DirectoryLinks = 'resources' | 'anchors';

export type LinkHandler = (
  event: SyntheticEvent | Event,
  link: { url: string; fileName?: string; fileType: string },
) => void;

export type ContentStateHandler = (state: WorkStateName, error?: unknown, trigger?: 'retry') => void;

/** What the panel tells the viewer of a file, and wants to hear from it. */
export interface ViewerSettings extends ViewerReports {
  viewMode: PreviewViewMode;
  onViewModeChange(mode: PreviewViewMode): void;
  directoryLinks?: DirectoryLinks;
  onLinkClick?: LinkHandler;
}
