import { useNotices } from '@renderer/components/actions/notices';
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';

export interface SessionPaging {
  /** The number of the agent's sessions that are loaded, and that exist on the machine. */
  loaded: number;
  total: number;
  hasMore: boolean;
  isLoadingMore: boolean;
  onLoadMore: () => Promise<void>;
}

const AHEAD_PX = 160;

/** Loads the next page when the end of the list comes near, or on request. */
export function useLoadMore({ loaded, hasMore, isLoadingMore, onLoadMore }: SessionPaging): {
  end: RefObject<HTMLDivElement | null>;
  loadMore: () => void;
} {
  const end = useRef<HTMLDivElement>(null);
  const { notifyFailure } = useNotices();
  // Remember a failure, or the same page would be requested in an endless loop.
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
