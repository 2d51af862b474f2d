export interface SessionHistoryItem {
  id: string;
  title: string;
  updatedAt?: string;
  /** False hides the rename action. */
  canRename?: boolean;
}

export interface SessionHeaderModel {
  /** The identity of the list. A change closes an open dialog and aborts the page being loaded. */
  scopeKey?: unknown;
  currentId?: string;
  currentUri?: string;
  items: readonly SessionHistoryItem[];
  hasMore?: boolean;
  isLoading?: boolean;
  error?: string;
  onLoadMore?(): unknown;
  /** Preferred to `onLoadMore`. */
  onLoadMoreWithSignal?(signal: AbortSignal): unknown;
  onOpenHistory?(): void;
  onSelect(id: string): void;
  onNew(): void;
  /** Reports a failure by rejecting, or by resolving to false. So does `onRemove`. */
  onRename?(id: string, name: string): unknown;
  onRemove?(id: string): unknown;
}
