import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import type { BotReference } from '../model/bot-message';

/** The rows that the reference picker offers, and the references chosen so far. */
export interface ReferenceSource {
  rows: readonly TreeRow[];
  selected: readonly BotReference[];
  isLoading?: boolean;
  /** The search has found more than the rows hold. */
  hasMore?: boolean;
  error?: string;
  onChange(references: BotReference[]): void;
  onOpenChange?(open: boolean): void;
  /** A source that has it searches by itself. Otherwise the picker filters the rows. */
  onQueryChange?(query: string): void;
  onExpand?(uri: string): unknown;
  onLoadMore?(parentId: string): unknown;
  /** Without an id, it retries the whole source. */
  onRetry?(parentId?: string): unknown;
}
