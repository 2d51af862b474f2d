import { useTimer } from '@ui-base/controls/floating/use-timer';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { type UIEvent, useRef } from 'react';
import type { ScopeLevelConfig } from './scope-level';
import { ScopeLevelOptionRow } from './scope-level-option-row';

// Pixels from the end at which the next page is asked for.
const LOAD_MORE_DISTANCE = 24;

export function ScopeLevelList(level: ScopeLevelConfig) {
  const { title, options, value, icon, keyword, isLoading, isLoadingNextPage, emptyLabel, onSelect } = level;
  const loadMoreNearEnd = useLoadMore(level);
  if (isLoading) {
    return (
      <div className="kx-scope-level__state" aria-busy="true">
        <LoadingIcon />
      </div>
    );
  }
  if (!options.length) {
    return (
      <div className="kx-scope-level__state" role="status">
        {emptyLabel}
      </div>
    );
  }
  return (
    <div role="listbox" aria-label={title} className="kx-scope-level__list" onScroll={loadMoreNearEnd}>
      {options.map((option) => (
        <ScopeLevelOptionRow
          key={option.value}
          option={option}
          icon={icon}
          keyword={keyword}
          isSelected={option.value === value}
          onSelect={onSelect}
        />
      ))}
      {isLoadingNextPage && (
        <div className="kx-scope-level__more">
          <LoadingIcon />
        </div>
      )}
    </div>
  );
}

/** One page at a time, also until the host has had time to say that it loads. */
function useLoadMore({ hasNextPage, isLoading, isLoadingNextPage, onLoadMore }: ScopeLevelConfig) {
  const timer = useTimer();
  const isPending = useRef(false);
  const load = async () => {
    try {
      await onLoadMore?.();
    } catch {
      // The host shows what has failed.
    } finally {
      isPending.current = false;
    }
  };
  return ({ currentTarget: list }: UIEvent) => {
    const distance = list.scrollHeight - list.scrollTop - list.clientHeight;
    if (distance > LOAD_MORE_DISTANCE || !hasNextPage || isLoading || isLoadingNextPage) return;
    if (isPending.current) return;
    isPending.current = true;
    timer.start(load, 0);
  };
}
