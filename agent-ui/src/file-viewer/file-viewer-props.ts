import type { ComponentType, CSSProperties, ReactNode } from 'react';
import type { PreviewAdmission } from './admission/preview-admission';
import type { AdapterFactory } from './viewer-adapter';
import type { ToolbarCapabilities, ViewerError, ViewerProgress } from './viewer-props';
import type { EmitSelection, ViewerAnnotation } from './viewer-selection';
import type { ViewerResource, ViewerSource } from './viewer-source';

export type LoadingStateName = 'idle' | 'resolving' | 'loading' | 'assessing' | 'preparing';
export type WorkStateName = LoadingStateName | 'confirm' | 'ready' | 'unsupported' | 'error';

export interface LoadingSlotProps {
  fileName: string | undefined;
  state: LoadingStateName;
  progress: ViewerProgress | undefined;
  onCancel(): void;
}

export interface ConfirmSlotProps {
  admission: PreviewAdmission;
  fileName: string | undefined;
  onCancel(): void;
  onConfirm(): void;
}

export interface ErrorSlotProps {
  error: ViewerError;
  retry(): void;
  /** Absent when the file cannot be downloaded. */
  onDownload?(): void;
}

export interface DownloadFallbackSlotProps {
  fileName: string | undefined;
  reason: string;
  description: string | undefined;
  /** Present only after the user cancelled the preview. */
  onRetry?(): void;
  /** Absent when the file cannot be downloaded. */
  onDownload?(): void;
}

/** Components that replace the default state views. */
export interface ViewerSlots {
  loading?: ComponentType<LoadingSlotProps>;
  confirm?: ComponentType<ConfirmSlotProps>;
  error?: ComponentType<ErrorSlotProps>;
  downloadFallback?: ComponentType<DownloadFallbackSlotProps>;
}

/** `adapters`, `source` and `resources` are compared by identity: a new value restarts the preview. */
export interface FileViewerProps {
  adapters: readonly AdapterFactory[];
  source: ViewerSource;
  resources?: readonly ViewerResource[];
  annotations?: readonly ViewerAnnotation[];
  viewMode?: string;
  capabilities?: boolean | Partial<ToolbarCapabilities>;
  toolbar?: boolean;
  fullscreen?: boolean;
  locale?: string;
  slots?: ViewerSlots;
  loadingFallback?: ReactNode;
  unsupportedFallback?: ReactNode;
  className?: string;
  style?: CSSProperties;
  /**
   * For a source that is not the file's own bytes, such as decoded or shortened text. A function runs
   * instead of saving the source; `null` removes the download buttons.
   */
  downloadAction?: (() => void) | null;
  onViewModeChange?(mode: string): void;
  onFullscreenChange?(fullscreen: boolean): void;
  onAdmission?(admission: PreviewAdmission): void;
  onDownload?(reason: string): void;
  onError?(error: ViewerError): void;
  /** Selection is switched off without it. */
  onSelectionChange?: EmitSelection;
  onStateChange?(state: WorkStateName): void;
}
