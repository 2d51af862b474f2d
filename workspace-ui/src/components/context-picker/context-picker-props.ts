import type { UiLocale } from '@ui-base/language/ui-language';
import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { FileTreeOperations, FileTreeProps } from '@workspace-ui/components/file-tree/file-tree-props';
import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type { ReactElement, ReactNode, RefObject } from 'react';
import type { ContextPickerLabels } from './context-picker-labels';
import type { ContextReference } from './context-reference';

export interface ContextPickerSlots {
  selection?: ReactNode;
  content?: ReactNode;
  treeFooter?: ReactNode;
  footerStart?: ReactNode;
  /** Returns what to show in place of the confirm button. */
  confirm?(button: ReactElement): ReactNode;
}

type TreeProps = Pick<
  FileTreeProps,
  | 'rootOrder'
  | 'loading'
  | 'isReady'
  | 'loadingFallback'
  | 'errorFallback'
  | 'emptyFallback'
  | 'renderRowIcon'
  | 'renderRowTooltip'
  | 'renderRowTrailing'
>;

export interface ContextPickerContentProps extends TreeProps {
  rows: readonly TreeRow[];
  value: readonly ContextReference[];
  onChange(items: ContextReference[]): void;
  onCancel?(): void;
  onConfirm?(items: ContextReference[]): void;
  multiple?: boolean;
  confirming?: boolean;
  disabled?: boolean;
  confirmDisabled?: boolean;
  /** Lets the user confirm with nothing chosen. */
  allowEmpty?: boolean;
  title?: string;
  labels?: LocaleCopyOverrides<ContextPickerLabels>;
  error?: ReactNode;
  query?: string;
  /** The search field shows only when this is given. */
  onQueryChange?(query: string): void;
  operations?: Pick<FileTreeOperations, 'toggleExpand' | 'loadMore' | 'retry'>;
  /** By default the selection line shows in single mode. */
  showSelection?: boolean;
  onOpenEntry?(item: ContextReference): void;
  /** The directory to open at the start when nothing is chosen. */
  revealUri?: string;
  autoReveal?: boolean;
  slots?: ContextPickerSlots;
}

export interface ContextPickerProps extends ContextPickerContentProps {
  open: boolean;
  locale?: UiLocale;
  className?: string;
  triggerRef?: RefObject<HTMLElement | null>;
}
