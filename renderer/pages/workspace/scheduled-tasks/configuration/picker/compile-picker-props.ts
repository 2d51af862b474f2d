import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import type { ReactNode } from 'react';
import type { CompileDirectoryTree } from '../directories/compile-directory-tree';
import type { CompilePickerMode } from '../selection/compile-picker-node';
import type { ValidateSelection } from '../selection/use-compile-selection-check';

export type CanConfirm = (items: readonly CompilePickerNode[]) => boolean;

export interface ConfirmState {
  /** The member's policy isn't read yet, or forbids a chosen source. */
  blocked: boolean;
  canConfirm: CanConfirm;
}

export interface CompilePickerProps {
  mode: CompilePickerMode;
  /** Read once, when the picker is mounted. */
  value: readonly CompilePickerNode[];
  tree: CompileDirectoryTree;
  title?: string;
  query: string;
  disabled?: boolean;
  /** Defaults to `disabled`. */
  cancelDisabled?: boolean;
  error?: string;
  isTeamTask?: boolean;
  /** Keeps the initial sources even where the tree can't show them, as for another member's task. */
  preserveUnverifiedSources?: boolean;
  /** A link to the member's `GLOBAL_POLICY.md`. */
  sourcePolicyHref?: string;
  canCreateDirectory?: boolean;
  validateSelection?: ValidateSelection;
  renderConfirmButton?(button: ReactNode, state: ConfirmState): ReactNode;
  onQueryChange(query: string): void;
  onSelectionChange?(items: CompilePickerNode[]): void;
  /** `unchanged` is given for sources only. */
  onConfirm(items: CompilePickerNode[], unchanged?: boolean): unknown;
  onCancel(): void;
  onOpenUri?(uri: string): void;
  onAddSkill?(): void;
  onCreateDirectory?(): void;
}
