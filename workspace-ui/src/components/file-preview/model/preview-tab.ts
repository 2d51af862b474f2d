import type { ViewerSlots } from '@agent-ui/file-viewer/file-viewer-props';
import type { ViewerHandle } from '@agent-ui/file-viewer/viewer-handle';
import type { ViewerResource } from '@agent-ui/file-viewer/viewer-source';
import type { ComponentType, ReactNode } from 'react';
import type { FileEditingCapability } from './file-editing-capability';
import type { PreviewActionContext, PreviewActions } from './preview-action';
import type { LoadImageGallery, VideoDetails } from './preview-media';
import type { PreviewSource } from './preview-source';
import type { PreviewLabels } from './preview-texts';

/** A control is shown unless the panel or the active tab sets it to false. */
export interface PreviewToolbarOptions {
  viewSwitch?: boolean;
  edit?: boolean;
  copyPath?: boolean;
}

export interface HiddenPathMenuProps {
  label: string;
  items: readonly { uri: string; label: string }[];
  disabled?: boolean;
  onOpen?(uri: string): void;
}

export interface PreviewSlots {
  loadingFallback?: ReactNode;
  emptyFallback?: ReactNode;
  errorFallback?: ReactNode | ((retry: () => void) => ReactNode);
  unsupportedFallback?: ReactNode;
  confirmFallback?: ViewerSlots['confirm'];
  downloadFallback?: ViewerSlots['downloadFallback'];
  /** Keeps the path row hidden. */
  breadcrumbPending?: boolean;
  hiddenPathMenu?: ComponentType<HiddenPathMenuProps>;
  /** Placed after the button that copies the path. */
  titleExtra?: ReactNode;
  /** Replaces the toolbar; null removes it. */
  actions?: ReactNode | ((context: PreviewActionContext) => ReactNode);
  extraActions?: ReactNode;
  footer?: ReactNode;
}

/** One of several sources that a tab can show, such as a directory's abstract and its overview. */
export interface PreviewLevel {
  key: string;
  label: string;
  source: PreviewSource;
  emptyLabel?: string;
  resources?: readonly ViewerResource[];
  editing?: FileEditingCapability;
  disabled?: boolean;
  /** For the host; the panel passes it through. */
  hasSummary?: boolean;
}

interface TabDetails {
  /** For files and directories, the resource's URI. */
  key: string;
  title?: ReactNode;
  icon?: ReactNode;
  badge?: { count: number; label: string };
  disabled?: boolean;
  /** Merged over the panel's texts. */
  labels?: PreviewLabels;
  toolbar?: PreviewToolbarOptions;
}

interface ResourceTabDetails extends TabDetails {
  loading?: boolean;
  activeLevelKey?: string;
  resources?: readonly ViewerResource[];
  /** Returns a displayable address for an image in a markdown text. */
  resolveImage?(src: string, source: PreviewSource): Promise<string>;
  /** Whether the text's pictures from other servers load without a click. Without it, they do. */
  trustsImages?(): Promise<boolean>;
  operations?: { openParent?(uri: string): unknown; openUri?(url: string): unknown };
  actions?: PreviewActions;
  slots?: PreviewSlots;
}

export interface FilePreviewTab extends ResourceTabDetails {
  kind: 'file';
  source: PreviewSource;
  emptyLabel?: string;
  levels?: readonly PreviewLevel[];
  editing?: FileEditingCapability;
  loadImageGallery?: LoadImageGallery;
  videoDetails?: VideoDetails;
  onLevelChange?(levelKey: string): void;
  onOpenParent?(uri: string): void;
  onOpenUri?(uri: string): void;
  onCopyPath?(copiedText: string): void;
}

export interface DirectoryPreviewTab extends ResourceTabDetails {
  kind: 'directory';
  levels: readonly PreviewLevel[];
  defaultLevelKey?: string;
  onActiveLevelChange?(levelKey: string): void;
}

export interface ContentPreviewTab extends TabDetails {
  kind: 'content';
  content: ReactNode;
  hideWhileEditing?: boolean;
}

export type PreviewTab = FilePreviewTab | DirectoryPreviewTab | ContentPreviewTab;

export interface FilePreviewHandle {
  /** Returns true when the switch happened at once, false when it was refused or waits for the user. */
  setActiveTab(key: string): boolean;
  /**
   * Asks the user when there is an unsaved draft, unless `isAgreed` says that it may be lost. False while another
   * question is open.
   */
  confirmLeave(isAgreed?: boolean): boolean | Promise<boolean>;
  getActiveTab(): string;
  getViewerHandle(): ViewerHandle | null;
  /** Switches from the preview to the source, if the file has both. */
  showSource(): void;
}
