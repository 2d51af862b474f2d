import type { ReactNode } from 'react';
import type { DirectoryTreeState, DirectoryTreeStore } from './directory-tree-store';

/** A child directory whose name is being typed. */
export interface CreateDraft {
  parentUri: string;
  value: string;
  errorMessage?: string;
  isLoading?: boolean;
}

export interface DirectoryTreeLabels {
  cancel: string;
  collapse(name: string): string;
  expand(name: string): string;
  create: string;
  /** Shown under an open directory that has no children. */
  emptyDirectory?: string;
  namePlaceholder: string;
  retry: string;
}

export interface DirectoryTreeProps {
  resourceRootUris: readonly string[];
  state: DirectoryTreeState;
  /** The tag beside each root, by the root's URI. */
  rootTags?: Record<string, ReactNode>;
  /** Replaces the whole tree. */
  emptyMessage?: string;
  labels: DirectoryTreeLabels;
  createDraft?: CreateDraft;
  onSelectDirectory: DirectoryTreeStore['select'];
  onToggleDirectory: DirectoryTreeStore['toggle'];
  onStartChildDirectory(parentUri: string): void;
  onChangeChildDirectory(name: string): void;
  onCancelChildDirectory(): void;
  onConfirmChildDirectory(): void;
}
