import type { ReactNode } from 'react';
import type { AssessmentContext, PreviewAdmission } from './admission/preview-admission';
import type { ViewerEnvironment } from './config/viewer-environment';
import type { ContentResource } from './readers/content-resource';
import type { PreviewReader, ReaderMode, ResourceMap } from './readers/open-readers';
import type { PreviewReadLimits } from './readers/read-budget';
import type { ToolbarCapabilities, ViewerProgress, ViewerProps } from './viewer-props';
import type { EmitSelection } from './viewer-selection';

export type ViewerLogger = Record<'debug' | 'warn' | 'error', (...details: unknown[]) => void>;

export interface AdapterContext {
  env: ViewerEnvironment;
  /** Present only when the host listens to selections. */
  emitSelection?: EmitSelection;
  locale: string;
  logger: ViewerLogger;
}

export type AdapterFactory = (context: AdapterContext) => ViewerAdapter;

export interface ViewModeOption {
  value: string;
  label: string;
  disabled?: boolean;
}

/** The facts about a source that are known without reading it, in normalised form. */
export interface ResolutionFacts {
  fileName?: string;
  extension?: string;
  explicitFileType?: string;
  mimeType?: string;
}

export interface AdapterMatch {
  extensions?: readonly string[];
  fileTypes?: readonly string[];
  mimeTypes?: readonly string[];
  /** Receives at most the first 512 bytes, and returns true to claim the file. */
  sniff?(head: Uint8Array, facts: ResolutionFacts): boolean;
}

interface LoadContext {
  fileName: string | undefined;
  signal: AbortSignal;
  reportProgress?(progress: ViewerProgress): void;
}

export interface PrepareContext {
  /** Absent for reference-based adapters. */
  admission: PreviewAdmission | undefined;
  resources: ResourceMap;
  signal: AbortSignal;
  reportProgress?(progress: ViewerProgress): void;
}

export interface ViewContext {
  env: ViewerEnvironment;
  fileType: string;
  mode: ReaderMode;
}

export interface LoadedViewer {
  // Declared as a method, so that a component may narrow its props to its adapter's mode and prepared data.
  Component(props: ViewerProps): ReactNode;
}

/** Describes one kind of file: how it is recognised, admitted by size, prepared and shown. */
export interface ViewerAdapter {
  name: string;
  /** A content-based viewer reads the bytes; a reference-based one gets a URL. */
  mode: ReaderMode;
  match: AdapterMatch;
  load(context: LoadContext): Promise<LoadedViewer>;
  /** Without it, the file is admitted in full. */
  assess?(content: ContentResource, context: AssessmentContext): PreviewAdmission | Promise<PreviewAdmission>;
  /** `main` is the reader of the adapter's mode; an implementation may declare it as that type. */
  prepare?(main: PreviewReader, context: PrepareContext): Promise<unknown>;
  disposePrepared?(prepared: unknown): void | Promise<void>;
  readLimits?: PreviewReadLimits;
  supportedViewModes?: readonly ViewModeOption[];
  getDefaultViewMode?(context: ViewContext): string;
  resolveToolbarCapabilities?(
    context: ViewContext & { viewMode: string | undefined },
  ): Partial<ToolbarCapabilities>;
  /** Called once at registration; throws to reject the adapter's own settings. */
  validate?(): void;
}
