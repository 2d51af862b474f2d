import { createContext } from 'react';
import type { InitialAnnotation } from './file-editing-capability';

export interface BreadcrumbLayout {
  /** How many directories are folded into the menu. */
  hiddenCount: number;
  rootHidden: boolean;
  overflowing: boolean;
}

export interface BreadcrumbCacheEntry {
  /** The URI of the directory that holds the file. */
  parent: string;
  title: string;
  headerWidth: number;
  layout: BreadcrumbLayout;
}

/** Keeps the last breadcrumb layout across panels, so that the path doesn't jump between sibling files. */
export const PreviewBreadcrumbCacheContext = createContext<{ current?: BreadcrumbCacheEntry } | undefined>(
  undefined,
);

export interface PreviewFileReady {
  /** Called when a file tab is shown and loaded. `startEditing` is absent while the file can't be edited. */
  onFileReady?(key: string, startEditing?: (annotation?: InitialAnnotation) => void): void;
  /** Markdown in file tabs scrolls to `#` links and sends relative and `halvet://` links to `openUri`. */
  resourceFileLinks?: boolean;
}

export const PreviewFileReadyContext = createContext<PreviewFileReady | undefined>(undefined);
