import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { isDirectoryKind } from '../selection/compile-picker-node';

export interface CompileTreeAction {
  /** The directory whose listing the row continues. */
  path: string;
  /** Whether the row retries a failed page instead of loading the next. */
  retry: boolean;
}

export interface CompileTreeRow {
  key: string;
  title: string;
  isLeaf: boolean;
  selectable: boolean;
  /** Absent on action rows, and on search hits of unknown kind. */
  node?: CompilePickerNode;
  action?: CompileTreeAction;
  children?: CompileTreeRow[];
  disabled?: boolean;
  /** The page that the row stands for is on its way. */
  isLoading?: boolean;
}

/** A member's access to the sources of a team task, by policy. */
export interface SourceAccess {
  canSelect(path: string): boolean;
  /** The policy was read, and forbids the path. */
  isRestricted(path: string): boolean;
  /** The path needs a policy, and none is available. */
  isUnverified(path: string): boolean;
  showPolicyHint: boolean;
  policyError: boolean;
  isRetryingPolicy: boolean;
  onOpenPolicyEditor(): void;
  retryPolicy(): void;
}

/** The server's tree as the picker shows it: browsed page by page, or searched. */
export interface CompileDirectoryTree {
  nodes: CompileTreeRow[];
  /** The URI that "~" stands for. */
  userRoot: string;
  expandedPaths: readonly string[];
  expand(paths: readonly string[]): void;
  loadMore(action: CompileTreeAction): void;
  isLoading: boolean;
  isLoadingMore: boolean;
  isRetrying: boolean;
  error: Error | undefined;
  retry(): void;
  /** True only when a complete listing from the server lacks the directory. */
  isMissingPath(path: string): boolean;
  isFiltering: boolean;
  sourceAccess?: SourceAccess;
}

export function entryRow(node: CompilePickerNode): CompileTreeRow {
  return {
    key: node.canonicalPath,
    title: node.name,
    isLeaf: !isDirectoryKind(node) || node.barrier === 'denied',
    selectable: true,
    node,
  };
}

export const rowPath = ({ node, key }: CompileTreeRow): string => node?.canonicalPath ?? key;

export const flattenRows = (rows: readonly CompileTreeRow[]): CompileTreeRow[] =>
  rows.flatMap((row) => [row, ...flattenRows(row.children ?? [])]);
