import type { EntryRow, StateRow, TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type { HTMLAttributes, ReactNode, Ref } from 'react';
import type { FileTreeLabels } from './file-tree-labels';

/** An operation is not started again while its promise is pending. A rejection is ignored. */
export interface FileTreeOperations {
  select?(row: EntryRow): unknown;
  toggleExpand?(row: EntryRow): unknown;
  loadMore?(row: StateRow): unknown;
  retry?(row: StateRow): unknown;
  openRetentionSettings?(uri: string): unknown;
  search?(): unknown;
  refresh?(): unknown;
}

/** Each is called after its operation has succeeded. `onSelect` and `onToggleExpand` also work without one. */
export interface FileTreeCallbacks {
  onSelect?(row: EntryRow): void;
  onToggleExpand?(row: EntryRow): void;
  onLoadMore?(row: StateRow): void;
  onRetry?(row: StateRow): void;
  onOpenRetentionSettings?(uri: string): void;
  onSearch?(): void;
  onRefresh?(): void;
}

/** "row-end" follows the row. The others stay at the right of the visible area, the last while it scrolls sideways. */
type RowTrailingPosition = 'row-end' | 'viewport-end' | 'viewport-end-scroll';

/** Memoise these functions in a long tree: a new one renders every row again. */
export interface FileTreeRowOptions {
  rowTrailingPosition?: RowTrailingPosition;
  /** A click on a row that can't be selected toggles it. */
  expandOnUnselectableClick?: boolean;
  getRowAttributes?(row: TreeRow): HTMLAttributes<HTMLDivElement> | undefined;
  /** Placed between the toggle and the icon. */
  renderRowLeading?(row: EntryRow): ReactNode;
  /** The Tab key stops at one row only. Keep the controls of the other rows out of the tab order, too. */
  renderRowTrailing?(row: EntryRow, isTabStop: boolean): ReactNode;
  /** Replaces the built-in hover card. Nothing or false shows no card for that row. */
  renderRowTooltip?(row: EntryRow): ReactNode;
  renderRowIcon?(row: EntryRow): ReactNode;
  renderDirectoryIcon?(row: EntryRow, open: boolean): ReactNode;
}

export interface FileTreeHandle {
  getRowElement(id: string): HTMLElement | undefined;
  /** Returns false when there is no such row. */
  scrollToRow(id: string, options?: ScrollIntoViewOptions): boolean;
}

/** Other attributes go to the outer element. */
export interface FileTreeProps
  extends FileTreeCallbacks,
    FileTreeRowOptions,
    Omit<HTMLAttributes<HTMLDivElement>, 'onSelect' | 'children'> {
  rows: readonly TreeRow[];
  /** "context" puts the top-level namespaces into their usual order. */
  rootOrder?: 'input' | 'context';
  operations?: FileTreeOperations;
  selectedId?: string | null;
  /** Makes the tree multi-select, and wins over `selectedId`. */
  selectedIds?: readonly string[];
  search?: boolean | { disabled?: boolean };
  refresh?: boolean | { disabled?: boolean; loading?: boolean };
  /** Shows the refresh button as busy. */
  loading?: boolean;
  isReady?: boolean;
  loadingFallback?: ReactNode;
  errorFallback?: ReactNode;
  emptyFallback?: ReactNode;
  slots?: { toolbar?: ReactNode; spinner?: ReactNode };
  labels?: LocaleCopyOverrides<FileTreeLabels>;
  ref?: Ref<FileTreeHandle>;
}
