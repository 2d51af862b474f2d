import { type QueryKey, skipToken, useInfiniteQuery, useQuery, useQueryClient } from '@tanstack/react-query';
import { useCompilationSource } from '../frame/compilation-source-context';
import type { SnapshotContent } from '../model/compile-data-source';
import { CompileResponseError } from '../model/compile-errors';

/** One output file, as the history of one run views it. */
export interface ViewedFile {
  uri: string;
  ownerKey: string;
  isEnabled: boolean;
}

const ON_REQUEST_ONLY = { retry: false, refetchOnWindowFocus: false } as const;

// The content of a commit never changes.
const IMMUTABLE = { ...ON_REQUEST_ONLY, staleTime: Number.POSITIVE_INFINITY } as const;

/** The key under which all reads of a file's versions are cached. */
export const fileKey = (scopeKey: QueryKey, uri: string) => [...scopeKey, 'file', uri];

function useViewerKey({ uri, ownerKey }: ViewedFile) {
  const { scopeKey } = useCompilationSource();
  return (...read: string[]) => [...fileKey(scopeKey, uri), ...read, 'viewer', ownerKey];
}

export function useVersionPages(file: ViewedFile) {
  const { listVersions } = useCompilationSource().source;
  const viewerKey = useViewerKey(file);
  return useInfiniteQuery({
    ...ON_REQUEST_ONLY,
    queryKey: viewerKey('versions'),
    enabled: file.isEnabled,
    queryFn: listVersions ? ({ pageParam, signal }) => listVersions(file.uri, pageParam, signal) : skipToken,
    initialPageParam: null as string | null,
    getNextPageParam: (page) => page.nextBeforeSnapshot || undefined,
  });
}

export function useVersionContent(file: ViewedFile, commitId: string) {
  const { readContent } = useCompilationSource().source;
  const viewerKey = useViewerKey(file);
  return useQuery({
    ...IMMUTABLE,
    queryKey: viewerKey('content', commitId),
    enabled: file.isEnabled && commitId !== '',
    async queryFn({ signal }) {
      const version = await readContent?.(file.uri, commitId, signal);
      if (version?.uri === file.uri && version.commitId === commitId) return version;
      throw new CompileResponseError('Compile content does not match the selected URI and CommitID');
    },
  });
}

/** Returns a lookup of the commit times that earlier content reads have reported. */
export function useCachedCommitTime(file: ViewedFile) {
  const queries = useQueryClient();
  const viewerKey = useViewerKey(file);
  return (commitId: string) =>
    queries.getQueryData<SnapshotContent>(viewerKey('content', commitId))?.commitTimeSeconds ?? undefined;
}

export function useVersionDiff(file: ViewedFile, baseCommitId: string, commitId: string) {
  const { readDiff } = useCompilationSource().source;
  const viewerKey = useViewerKey(file);
  return useQuery({
    ...IMMUTABLE,
    queryKey: viewerKey('diff', baseCommitId, commitId),
    enabled: file.isEnabled && baseCommitId !== '' && commitId !== '' && baseCommitId !== commitId,
    async queryFn({ signal }) {
      const diff = await readDiff?.(file.uri, baseCommitId, commitId, signal);
      if (diff?.uri === file.uri && diff.fromCommitId === baseCommitId && diff.toCommitId === commitId)
        return diff;
      throw new CompileResponseError('Compile diff does not match the selected URI and commit pair');
    },
  });
}
