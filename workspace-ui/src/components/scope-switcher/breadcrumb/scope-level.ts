import type { ReactNode } from 'react';

export interface ScopeLevelOption {
  label: string;
  value: string;
  disabled?: boolean;
  disabledReason?: string;
}

/** One level, as supplied by the host. The components neither store nor fetch this data. */
export interface ScopeLevelConfig {
  title: string;
  label?: string;
  value: string;
  icon?: ReactNode;
  /** Rendered after the label. */
  suffix?: ReactNode;
  options: readonly ScopeLevelOption[];
  /** The total on the server, when more exist than were loaded. */
  total?: number;
  keyword: string;
  onKeywordChange(keyword: string): void;
  searchPlaceholder?: string;
  emptyLabel?: string;
  /** True while the first page loads. */
  isLoading?: boolean;
  hasNextPage?: boolean;
  isLoadingNextPage?: boolean;
  onLoadMore?(): unknown;
  isError?: boolean;
  /** An empty label shows only the retry button. */
  errorLabel?: string;
  retryLabel?: string;
  onRetry?(): void;
  isRetrying?: boolean;
  details?: ReactNode;
  manageLabel?: string;
  onManage?(): void;
  onSelect(value: string): void;
  isDisabled?: boolean;
  isOpen?: boolean;
  onOpenChange?(open: boolean): void;
}
