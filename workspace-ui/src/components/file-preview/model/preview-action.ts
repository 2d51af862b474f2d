import type { ReactNode } from 'react';
import type { InitialAnnotation } from './file-editing-capability';
import type { PreviewSource } from './preview-source';

export type PreviewViewMode = 'preview' | 'source';

/** An action in the toolbar or its menu. A thrown error or a rejected promise counts as a failure. */
export interface PreviewActionItem {
  key: string;
  label: string;
  icon?: ReactNode;
  onClick(): unknown;
  /** Tags the actions that the panel knows: it reports their analytics, and its download view runs `download`. */
  kind?: 'download' | 'copyContent';
  disabled?: boolean;
  /** Shown as a toolbar button of its own. */
  pinned?: boolean;
  className?: string;
  /** For an action that copies: the control itself shows the outcome, and no notice is raised. */
  copyFeedback?: { successLabel: string; identity: string };
}

/** A nested list is a group of its own; neighbouring single items form one group. */
export type PreviewActionList = readonly (PreviewActionItem | readonly PreviewActionItem[])[];

export interface PreviewActionContext {
  source: PreviewSource;
  path: string;
  levelKey?: string;
  viewMode: PreviewViewMode;
  setViewMode(mode: PreviewViewMode): void;
  canSwitchView: boolean;
  editing: boolean;
  draft?: string;
  /** A save is running or the draft is loading. */
  busy: boolean;
  canEdit: boolean;
  startEditing(): void;
  startEditingAtAnnotation(annotation?: InitialAnnotation): void;
  saveEditing(): Promise<boolean>;
  /** During a save, returns to the draft. */
  cancelEditing(): void;
  canCopyPath: boolean;
  copyPath(): Promise<boolean>;
}

export type PreviewActions = PreviewActionList | ((context: PreviewActionContext) => PreviewActionList);
