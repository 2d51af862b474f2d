/*
 * Shows the search field with its hit count and drives the mounted viewer's search. The text
 * belongs to the parent: each change goes up through `onQueryChange` and at the same time to the
 * viewer, whose answer comes back as `state`. The viewer can be absent or replaced while the panel
 * is open, so calls to it are optional and the query is repeated to a new one.
 */
import './search-panel.css';
import { type KeyboardEvent, useEffect, useEffectEvent } from 'react';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { ViewerTranslator } from '../config/viewer-labels';
import type { SearchState } from '../viewer-handle';
import { ToolbarButton } from './toolbar-button';
import type { ViewerSearch } from './use-viewer-search';
import { ChevronDownIcon, CloseIcon, SearchIcon } from './viewer-icons';

interface SearchPanelProps {
  search: ViewerSearch;
  state: SearchState | undefined;
  query: string;
  translate: ViewerTranslator;
  onQueryChange(query: string): void;
}

export function SearchPanel({ search, state, query, translate, onQueryChange }: SearchPanelProps) {
  const { search: viewer, inputRef, close } = search;
  const prefix = useViewerPrefix();
  const isReady = state?.status === 'ready';
  // The count from an unfinished search does not enable the previous and next buttons.
  const hasHits = isReady && state.total > 0;

  // Another view mode mounts a viewer that has not heard the query yet.
  const repeatQuery = useEffectEvent((target: typeof viewer) => {
    // Only an idle search gets the query, so one that has already started is not restarted and
    // keeps its current hit.
    if (query && target?.getState().status === 'idle') target.query(query);
  });
  // The effect event reads the latest query without being a dependency, so typing does not rerun
  // this; only another viewer does.
  useEffect(() => repeatQuery(viewer), [viewer]);

  function changeQuery(text: string): void {
    onQueryChange(text);
    // An emptied field resets the search instead of looking for an empty text.
    if (text) viewer?.query(text);
    else viewer?.clear();
  }

  function moveOnEnter(event: KeyboardEvent): void {
    // The Enter that accepts a word in an input method must not jump to another hit.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (event.shiftKey) viewer?.prev();
    else viewer?.next();
  }

  return (
    <search className={`${prefix}__search-panel`}>
      <SearchIcon className={`${prefix}__search-field-icon`} />
      <input
        ref={inputRef}
        className={`${prefix}__search-input`}
        aria-label={translate('toolbar.search')}
        placeholder={translate('toolbar.search')}
        value={query}
        onChange={(event) => changeQuery(event.target.value)}
        onKeyDown={moveOnEnter}
      />
      <span className={`${prefix}__search-count`} aria-live="polite">
        {query && isReady && `${state.current}/${state.total}`}
      </span>
      <span className={`${prefix}__search-divider`} />
      <ToolbarButton
        className={`${prefix}__search-nav`}
        label={translate('toolbar.previous')}
        disabled={!hasHits}
        onClick={() => viewer?.prev()}
      >
        <ChevronDownIcon className={`${prefix}__search-up-icon`} />
      </ToolbarButton>
      <ToolbarButton
        className={`${prefix}__search-nav`}
        label={translate('toolbar.next')}
        disabled={!hasHits}
        onClick={() => viewer?.next()}
      >
        <ChevronDownIcon />
      </ToolbarButton>
      <ToolbarButton
        className={`${prefix}__search-close`}
        label={translate('toolbar.closeSearch')}
        onClick={close}
      >
        <CloseIcon />
      </ToolbarButton>
    </search>
  );
}
