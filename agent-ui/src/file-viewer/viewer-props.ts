import type { ReactNode } from 'react';
import type { PreviewAdmission } from './admission/preview-admission';
import type { ResolvedTheme } from './config/resolved-theme';
import type { ViewerEnvironment } from './config/viewer-environment';
import type { ContentResource } from './readers/content-resource';
import type { ResourceMap } from './readers/open-readers';
import type { ReferenceResource } from './readers/reference-resource';
import type { ViewerHandle, ViewerState } from './viewer-handle';
import type { ViewerAnnotation } from './viewer-selection';

export interface ViewerProgress {
  phase: string;
  label: string;
  /** From 0 to 1. */
  value?: number;
  estimated: boolean;
}

export interface ViewerError {
  code: 'network' | 'render';
  message: string;
  cause: unknown;
}

export type ToolbarCapabilities = Record<'download' | 'fullscreen' | 'page' | 'search' | 'zoom', boolean>;

/** The callbacks keep their identity while the viewer is mounted, so effects may depend on them. */
interface CommonViewerProps<Prepared> {
  active: boolean;
  annotations: readonly ViewerAnnotation[];
  capabilities: ToolbarCapabilities;
  env: ViewerEnvironment;
  fileName: string | undefined;
  fileType: string;
  locale: string;
  theme: ResolvedTheme;
  viewMode: string | undefined;
  resources: ResourceMap;
  /** The result of the adapter's `prepare`. */
  prepared: Prepared;
  /** Pass progress while rendering and `null` when done; `useRendererLoading` does both. */
  onLoadingChange(progress: ViewerProgress | null): void;
  onViewerStateChange(change: ViewerState): void;
  registerHandle(handle: ViewerHandle | null): void;
  /** Ends the preview with the error view. */
  reportError(failure: unknown): void;
  /** Ends the preview with the download view. */
  fallbackToDownload(reason: string, options?: { description?: string }): void;
}

export interface ContentViewerProps<Prepared = unknown> extends CommonViewerProps<Prepared> {
  mode: 'content-based';
  content: ContentResource;
  admission: PreviewAdmission;
}

export interface ReferenceViewerProps<Prepared = unknown> extends CommonViewerProps<Prepared> {
  mode: 'reference-based';
  reference: ReferenceResource;
}

export type ViewerProps = ContentViewerProps | ReferenceViewerProps;

export type ViewerComponent<Props extends ViewerProps = ViewerProps> = (props: Props) => ReactNode;
