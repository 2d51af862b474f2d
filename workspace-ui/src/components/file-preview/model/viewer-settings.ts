import type { WorkStateName } from '@agent-ui/file-viewer/file-viewer-props';
import type { ViewerHandle } from '@agent-ui/file-viewer/viewer-handle';
import type { SyntheticEvent } from 'react';
import type { PreviewViewMode } from './preview-action';

/** Which markdown links the panel handles: `anchors` only `#` links, `resources` also links to other files. */
export type DirectoryLinks = 'resources' | 'anchors';

export type LinkHandler = (
  event: SyntheticEvent | Event,
  link: { url: string; fileName?: string; fileType: string },
) => void;

export type ContentStateHandler = (state: WorkStateName, error?: unknown, trigger?: 'retry') => void;

/** How a viewer tells the panel what it offers. */
export interface ViewerReports {
  onHandleChange(handle: ViewerHandle | null): void;
  onViewModesChange(modes: readonly { value: string }[]): void;
}

/** The panel's settings and callbacks for the viewer of a file. */
export interface ViewerSettings extends ViewerReports {
  viewMode: PreviewViewMode;
  onViewModeChange(mode: PreviewViewMode): void;
  directoryLinks?: DirectoryLinks;
  onLinkClick?: LinkHandler;
}
