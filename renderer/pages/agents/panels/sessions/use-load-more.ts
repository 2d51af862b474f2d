import { useNotices } from '@renderer/components/actions/notices';
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';

export interface SessionPaging {
  /** Sessions of the agent that are here, and on the machine. */
  loaded: number;
  total: number;
  hasMore: boolean;
  isLoadingMore: boolean;
  onLoadMore: () => Promise<void>;
}

const AHEAD_PX = 160;

/** Loads the next page as the element at the list's end comes near, and whenever it is asked to. */
export function useLoadMore({ loaded, hasMore, isLoadingMore, onLoadMore }: SessionPaging): {
  end: RefObject<HTMLDivElement | null>;
  loadMore: () => void;
} {
  const end = useRef<HTMLDivElement>(null);
  const { notifyFailure } = useNotices();
  // A page that can't be loaded would be asked for without end.
  const [failedAt, setFailedAt] = useState<number>();
  const loadMore = () =>
    notifyFailure(
      onLoadMore().catch((error) => {
        setFailedAt(loaded);
        throw error;
      }),
    );

  const approach = useEffectEvent(loadMore);
  const isWatched = hasMore && !isLoadingMore && failedAt !== loaded;
  useEffect(() => {
    if (!isWatched || !end.current || !('IntersectionObserver' in window)) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) approach();
      },
      { root: end.current.parentElement, rootMargin: `${AHEAD_PX}px` },
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [isWatched]);
  return { end, loadMore };
}
