import type { PreviewAdmission } from '../admission/preview-admission';
import type { LoadingStateName } from '../file-viewer-props';
import type { ContentResource } from '../readers/content-resource';
import type { PreviewReader, ResourceMap } from '../readers/open-readers';
import type { ViewerAdapter } from '../viewer-adapter';
import type { ViewerComponent, ViewerError } from '../viewer-props';

interface LoadingState {
  state: LoadingStateName;
}

export interface ConfirmState {
  state: 'confirm';
  admission: PreviewAdmission;
  main: ContentResource;
  continuePreview(confirmed: boolean): void;
}

export interface ReadyState {
  state: 'ready';
  Component: ViewerComponent;
  adapter: ViewerAdapter;
  /** Absent for reference-based adapters. */
  admission: PreviewAdmission | undefined;
  fileType: string;
  main: PreviewReader;
  prepared: unknown;
  resources: ResourceMap;
}

export interface UnsupportedState {
  state: 'unsupported';
  reason: string;
  description?: string;
}

export interface ErrorState {
  state: 'error';
  error: ViewerError;
}

export type WorkState = LoadingState | ConfirmState | ReadyState | UnsupportedState | ErrorState;
