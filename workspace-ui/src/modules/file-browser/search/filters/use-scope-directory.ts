import { uriBaseName } from '@shared/slash-paths';
import { useInfiniteQuery } from '@tanstack/react-query';
import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { directoryQueryOptions } from '@workspace-ui/components/directory-tree/listing/directory-query';
import type { DirectoryRequest } from '@workspace-ui/components/directory-tree/listing/use-directory-request';
import { useUserRootMode } from '@workspace-ui/context/user-root-mode';
import { useMemo } from 'react';

/** Lists the subdirectories of `uri`, from the pages that the browser's tree shares. */
export function useScopeDirectory(request: DirectoryRequest, uri: string) {
  const userRootMode = useUserRootMode();
  const options = useMemo(
    () => directoryQueryOptions(request, uri, { userRootMode }),
    [request, uri, userRootMode],
  );
  const query = useInfiniteQuery({ ...options, retry: false }, request.queryClient);
  const names = (query.data?.pages ?? [])
    .flatMap((page) => page.entries)
    .filter((entry) => entry.isDir && entry.access !== 'denied')
    .map((entry) => uriBaseName(entry.uri))
    .filter((name) => name !== '.' && name !== '..');
  return {
    // Built from the parent's spelling, so that the children of the home alias stay below their scope root.
    children: [...new Set(names)].map((name) => `${trimResourceUri(uri)}/${name}`),
    loading: query.isLoading || query.isFetchingNextPage,
    hasMore: query.hasNextPage,
    failed: query.isError,
    load: () => void (query.isError && !query.isFetchNextPageError ? query.refetch() : query.fetchNextPage()),
  };
}
