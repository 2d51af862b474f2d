import { skipToken, useQuery } from '@tanstack/react-query';
import { canonicalHalvetUri, userRootUri } from '@ui-base/resource-uri/halvet-uri';
import { useEffect, useState } from 'react';
import {
  type CompileDirectoryTree,
  type CompileTreeRow,
  rowPath,
} from '../directories/compile-directory-tree';
import { isDirectoryKind } from '../selection/compile-picker-node';
import { parseGlobalPolicy } from './global-policy';
import { isInUserArea, type PolicyVisibility, policyNodeVisibility } from './policy-node-visibility';
import { type CompileSourceDirectoryPolicy, policyFileUri } from './source-directory-policy';

type MemberReader = Extract<CompileSourceDirectoryPolicy, { kind: 'member' }>;

/** Limits a tree to what the member's policy allows. Without a reader, the tree is returned unchanged. */
export function useSourceDirectoryPolicy(
  tree: CompileDirectoryTree,
  reader: CompileSourceDirectoryPolicy | undefined,
): CompileDirectoryTree {
  const member = reader?.kind === 'member' ? reader : undefined;
  const userRoot = member && userRootUri(member.userId);
  const read = useQuery({
    queryKey: ['compile-source-directory-policy', member?.scopeKey, userRoot],
    queryFn: member ? ({ signal }) => readPolicy(member, signal) : skipToken,
    staleTime: 0,
    retry: false,
    refetchOnWindowFocus: false,
  });
  const { refetch } = read;

  // The policy is edited in another window, so it is read again when the user comes back.
  const [isEditedElsewhere, setEditedElsewhere] = useState(false);
  useEffect(() => {
    if (!isEditedElsewhere) return;
    const onReturn = () => {
      setEditedElsewhere(false);
      void refetch();
    };
    window.addEventListener('focus', onReturn);
    return () => window.removeEventListener('focus', onReturn);
  }, [isEditedElsewhere, refetch]);

  if (!reader) return tree;
  const policy = read.isSuccess && !read.isFetching ? read.data : undefined;
  const visibilityOf = (path: string) => policyNodeVisibility(path, userRoot, policy, !member);
  const canSelect = (path: string) => visibilityOf(path) === 'selectable';
  const canOpen = (path: string) => isNavigable(visibilityOf(path));
  const isMember = member !== undefined;
  return {
    ...tree,
    nodes: filterRows(tree.nodes, visibilityOf, tree.isFiltering),
    expandedPaths: tree.expandedPaths.filter(canOpen),
    expand: (paths) => tree.expand(paths.filter(canOpen)),
    loadMore(action) {
      if (canOpen(action.path)) tree.loadMore(action);
    },
    isLoading: tree.isLoading || (isMember && (read.isPending || read.isFetching)),
    isMissingPath: (path) => canSelect(path) && tree.isMissingPath(path),
    sourceAccess: {
      canSelect,
      isRestricted: (path) => policy !== undefined && !canSelect(path),
      isUnverified: (path) => isMember && !policy && isInUserArea(canonicalHalvetUri(path)),
      showPolicyHint: isMember,
      policyError: read.isError,
      isRetryingPolicy: read.isFetching,
      onOpenPolicyEditor: () => setEditedElsewhere(true),
      retryPolicy: () => void refetch(),
    },
  };
}

async function readPolicy({ read, userId }: MemberReader, signal: AbortSignal) {
  const [text, yaml] = await Promise.all([read(policyFileUri(userId), signal), import('yaml')]);
  return parseGlobalPolicy(text, yaml);
}

const isNavigable = (visibility: PolicyVisibility) =>
  visibility === 'selectable' || visibility === 'navigation';

function filterRows(
  rows: readonly CompileTreeRow[],
  visibilityOf: (path: string) => PolicyVisibility,
  isSearching: boolean,
): CompileTreeRow[] {
  return rows.flatMap((row): CompileTreeRow[] => {
    if (row.action) return isNavigable(visibilityOf(row.action.path)) ? [row] : [];
    const path = rowPath(row);
    const visibility = visibilityOf(path);
    if (visibility === 'hidden') return [];
    if (visibility === 'disabled') {
      return isSearching
        ? []
        : [{ ...row, disabled: true, selectable: false, isLeaf: true, children: undefined }];
    }
    const children = row.children && filterRows(row.children, visibilityOf, isSearching);
    const isDirectory = row.node !== undefined && isDirectoryKind(row.node);
    const leadsNowhere = isSearching && visibility === 'navigation' && !children?.length;
    if (isInUserArea(canonicalHalvetUri(path)) && (!isDirectory || leadsNowhere)) return [];
    return [{ ...row, children, selectable: row.selectable && visibility === 'selectable' }];
  });
}
