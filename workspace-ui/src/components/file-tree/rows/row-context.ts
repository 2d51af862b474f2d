import { createContext, type ReactNode, useContext } from 'react';
import type { FileTreeLabels } from '../file-tree-labels';
import type { FileTreeRowOptions } from '../file-tree-props';
import type { TreeHandlers } from '../use-tree-operations';

/** The settings that all rows of one tree share. */
export interface RowSettings extends FileTreeRowOptions {
  labels: FileTreeLabels;
  handlers: TreeHandlers;
  spinner?: ReactNode;
  /** The ids of the error rows that assistive technology has announced. */
  announcedErrors: Set<string>;
}

export const RowContext = createContext<RowSettings | undefined>(undefined);

export const useRowSettings = (): RowSettings => useContext(RowContext)!;
