/*
 * Draws a level's options, or a loading or empty state in their place, and asks the host for the
 * next page when the list is scrolled near its end. Options and flags come from the host; the list
 * itself only remembers whether a page request is still under way.
 */
import { useTimer } from '@ui-base/controls/floating/use-timer';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { type UIEvent, useRef } from 'react';
import type { ScopeLevelConfig } from './scope-level';
import { ScopeLevelOptionRow } from './scope-level-option-row';

// The next page loads when the list is scrolled within this many pixels of its end.
const LOAD_MORE_DISTANCE = 24;

export function ScopeLevelList(level: ScopeLevelConfig) {
  const { title, options, value, icon, keyword, isLoading, isLoadingNextPage, emptyLabel, onSelect } = level;
  // Called before the early returns, because hooks must run in the same order on every render.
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

/** Loads one page at a time, even before the host has set its loading flag. */
function useLoadMore({ hasNextPage, isLoading, isLoadingNextPage, onLoadMore }: ScopeLevelConfig) {
  const timer = useTimer();
  // A ref and not state, since another scroll event can arrive before the next render.
  const isPending = useRef(false);
  const load = async () => {
    try {
      await onLoadMore?.();
    } catch {
      // The host displays the error.
    } finally {
      // Also reset after a failure, so that a later scroll can ask again.
      isPending.current = false;
    }
  };
  return ({ currentTarget: list }: UIEvent) => {
    // With 500 pixels of content and 200 in view, a scroll position of 276 leaves 24 and loads,
    // while 275 leaves 25 and doesn't.
    const distance = list.scrollHeight - list.scrollTop - list.clientHeight;
    if (distance > LOAD_MORE_DISTANCE || !hasNextPage || isLoading || isLoadingNextPage) return;
    if (isPending.current) return;
    // Set before the timer starts, so that further scroll events are dropped until the request has
    // settled.
    isPending.current = true;
    timer.start(load, 0);
  };
}
