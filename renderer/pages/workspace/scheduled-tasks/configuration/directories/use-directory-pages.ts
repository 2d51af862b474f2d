/*
 * Lists directories page by page. The state holds only the expanded paths and the offsets asked
 * for, while the pages themselves live in the query cache, one entry for each path and offset.
 * Each render derives the queries from that state and groups their results into one level for each
 * directory. Expanding or loading more just changes the state, and the next render starts the
 * reads that follow from it.
 */
import {
  hashKey,
  type QueryKey,
  type UseQueryResult,
  useQueries,
  useQueryClient,
} from '@tanstack/react-query';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useState } from 'react';
import { useCompilationSource } from '../../frame/compilation-source-context';
import { useTranslate } from '../../frame/text-contexts';
import { pathsOf } from '../selection/compile-picker-node';
import type { CompileTreeAction } from './compile-directory-tree';
import type { ListedLevel, ListedLevels } from './listed-levels';

export interface ListingPage {
  items: CompilePickerNode[];
  nextOffset: number | undefined;
  isSynthetic: boolean | undefined;
}

interface Browsing {
  /**
   * The hash of the base key that this state belongs to.
   */
  key: string;
  expandedPaths: readonly string[];
  /** The offsets of each directory's pages, where there is more than the first. */
  offsets: Readonly<Record<string, number[]>>;
}

const PAGE_SIZE = 50;

/**
 * The common prefix of all listing keys, by which the search finds every cached page.
 */
export const listingsKey = (baseKey: QueryKey): QueryKey => [...baseKey, 'children'];

/** Lists the root and every expanded directory, with one cached read for each page. */
export function useDirectoryPages(baseKey: QueryKey, enabled: boolean) {
  const { source } = useCompilationSource();
  const { t } = useTranslate();
  const queries = useQueryClient();
  const key = hashKey(baseKey);
  const [stored, setBrowsing] = useState<Browsing>();
  // State stored under another key counts as empty. A new scope or version thus starts at the root
  // at once, without a render that still uses the old paths.
  const browsing: Browsing = stored?.key === key ? stored : { key, expandedPaths: [], offsets: {} };

  // The root must stay first, since isLoading looks at the first read. The set drops duplicates,
  // which would give two queries the same key.
  const paths = [...new Set([ROOT_URI, ...browsing.expandedPaths])];
  const offsetsOf = (path: string) => browsing.offsets[path] ?? [0];
  const pageKey = (path: string, offset: number) => [...listingsKey(baseKey), path, offset, PAGE_SIZE];
  const pages = paths.flatMap((path) => offsetsOf(path).map((offset) => ({ path, offset })));

  async function readPage(path: string, offset: number, signal: AbortSignal): Promise<ListingPage> {
    const page = await source.listDirectory?.(path, offset, PAGE_SIZE, signal);
    if (!page) throw new Error(t('compile_directory_load_failed', {}, '目录加载失败'));
    // An item without a kind is taken for a file.
    const items = page.items.map(({ kind = 'file', ...item }) => ({ ...item, kind }));
    // Only smaller offsets are compared, so a page that is read again isn't measured against its
    // own cached copy.
    const earlier = offsetsOf(path)
      .filter((each) => each < offset)
      .flatMap((each) => queries.getQueryData<ListingPage>(pageKey(path, each))?.items ?? []);
    // If offset 0 gave "user" and "resources", a page with only "user" fails, while one with
    // "user" and "agent" passes. An empty page passes too.
    const known = new Set(pathsOf(earlier));
    // A server that ignores the offset would be paged forever.
    if (items.length > 0 && items.every((item) => known.has(item.canonicalPath))) {
      throw new Error(t('compile_directory_page_repeated', {}, '目录分页返回了重复内容，请重试'));
    }
    return { items, nextOffset: page.nextOffset, isSynthetic: page.isSynthetic };
  }

  // A failed read isn't repeated by itself. It waits for the row's action or for retry.
  const reads = useQueries({
    queries: pages.map(({ path, offset }) => ({
      queryKey: pageKey(path, offset),
      queryFn: ({ signal }: { signal: AbortSignal }) => readPage(path, offset, signal),
      enabled,
      staleTime: 0,
      retry: false,
      refetchOnWindowFocus: false,
    })),
  });
  // The results come in the order of the queries, so the index leads from a read back to its path.
  const readsOf = (path: string) => reads.filter((_, index) => pages[index]?.path === path);
  const levels: ListedLevels = new Map(paths.map((path) => [path, toLevel(readsOf(path))]));

  function loadMore({ path, retry }: CompileTreeAction): void {
    if (retry) {
      for (const read of readsOf(path)) if (read.isError) void read.refetch();
      return;
    }
    const next = levels.get(path)?.nextOffset;
    // Nothing happens without a further page, when that page was already asked for, or while any
    // read runs. Otherwise offsets [0] with a nextOffset of 50 become [0, 50].
    if (next === undefined || offsetsOf(path).includes(next) || reads.some((read) => read.isFetching)) return;
    setBrowsing({ ...browsing, offsets: { ...browsing.offsets, [path]: [...offsetsOf(path), next] } });
  }

  return {
    levels,
    expandedPaths: browsing.expandedPaths,
    // Replaces the whole list of expanded paths. The offsets stay, so a directory that is closed
    // and opened again gets all its pages back.
    expand: (expandedPaths: readonly string[]) => setBrowsing({ ...browsing, expandedPaths }),
    loadMore,
    isLoading: reads[0]?.isPending ?? false,
    isRetrying: reads.some((read) => read.isFetching && read.isFetched),
    // Repeats the failed reads one by one and stops starting new ones once the signal is aborted.
    async retry(signal: AbortSignal): Promise<void> {
      for (const read of reads) if (read.isError && !signal.aborted) await read.refetch();
    },
  };
}

function toLevel(reads: UseQueryResult<ListingPage>[]): ListedLevel {
  const loaded = reads.flatMap((read) => read.data ?? []);
  // A pending or failed page has no data yet, so the offset of the last loaded page stands until
  // then.
  const nextOffset = loaded.at(-1)?.nextOffset;
  // A level is complete only if no further page is announced and every page has succeeded, isn't
  // being read again and isn't marked synthetic.
  return {
    items: loaded.flatMap((page) => page.items),
    nextOffset,
    error: reads.find((read) => read.error)?.error ?? undefined,
    isPending: reads.some((read) => read.isPending),
    isComplete:
      nextOffset === undefined &&
      reads.every((read) => read.isSuccess && !read.isFetching && !read.data.isSynthetic),
  };
}
