import type { ReactNode } from 'react';

export interface ScopeLevelOption {
  label: string;
  value: string;
  disabled?: boolean;
  disabledReason?: string;
}

/** One level as its host knows it. The widgets keep none of this and ask for nothing themselves. */
export interface ScopeLevelConfig {
  title: string;
  label?: string;
  value: string;
  icon?: ReactNode;
  /** After the label. */
  suffix?: ReactNode;
  options: readonly ScopeLevelOption[];
  /** On the server, when there are more than were loaded. */
  total?: number;
  keyword: string;
  onKeywordChange(keyword: string): void;
  searchPlaceholder?: string;
  emptyLabel?: string;
  /** The first page. */
  isLoading?: boolean;
  hasNextPage?: boolean;
  isLoadingNextPage?: boolean;
  onLoadMore?(): unknown;
  isError?: boolean;
  /** An empty one leaves only the retry button. */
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
