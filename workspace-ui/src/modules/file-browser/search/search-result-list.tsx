/*
 * Draws whatever state the search is in: a skeleton, a failure, an empty result, a prompt to
 * start, or the rows. It decides from hits, loading and failure, which may overlap, since a
 * repeated search can be running or have failed while its last hits are still there. The active
 * row is chosen by the caller. Rows report pointer moves and clicks upwards, and their ids let the
 * search field refer to them while it keeps the focus.
 */
import '@ui-base/theme/visually-hidden.css';
import { uriBaseName } from '@shared/slash-paths';
import { Button } from '@ui-base/controls/primitives/button';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { MoreExistsRow } from '@workspace-ui/components/more-exists-row/more-exists-row';
import { KeywordHighlight } from '@workspace-ui/components/scope-switcher/keyword-highlight';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { FolderIcon } from '@workspace-ui/icons/interface-icons';
import type { SearchHit } from '@workspace-ui/server/search';
import type { BrowserTexts } from '../texts/browser-labels';
import { describeHit, isDirectoryHit } from './search-result';
import type { SearchFailure } from './use-file-search';

interface SearchResultListProps {
  id: string;
  text: BrowserTexts;
  query: string;
  /** Absent until a search has answered. */
  hits?: readonly SearchHit[];
  /** A narrower search would find matches that aren't listed. */
  hasMore?: boolean;
  /**
   * Also true during the pause between typing and searching, when no request runs yet.
   */
  loading: boolean;
  failure?: SearchFailure;
  activeIndex: number;
  onActivate(index: number): void;
  onOpen(hit: SearchHit): void;
  onRetry(): void;
}

/**
 * Widths repeat, as 368 does, so the index serves as the key.
 */
const SKELETON_ROWS = [368, 348, 319, 359, 335, 316, 368, 351].map((width, key) => ({ width, key }));

export function SearchResultList(props: SearchResultListProps) {
  const { id, text, query, hits, hasMore, loading, failure, activeIndex, onActivate, onOpen, onRetry } =
    props;
  const hasHits = hits !== undefined && hits.length > 0;
  // Enabled once an answer stands with nothing loading and no failure, so neither the start prompt
  // nor hits awaiting a refetch qualify.
  const exposureRef = useExposureEvent(
    hasHits ? 'file_browser_search_results_show' : 'file_browser_search_empty_show',
    {
      identity: hits,
      enabled: hits !== undefined && !loading && !failure,
    },
  );

  // Built once for two places: compact when it stands alone, a card above the rows when earlier
  // hits remain.
  const error = failure && (
    <ErrorContent
      className="kx-file-browser-search__error"
      size={hasHits ? 'inline-card' : 'compact'}
      title={text.searchFailed}
      description={failure.reason === 'invalid-pattern' ? text.searchInvalidPattern : undefined}
      details={failure.message}
      labels={{ details: text.searchErrorDetails }}
      actions={
        <Button size="small" disabled={loading} onClick={onRetry}>
          {text.retry}
        </Button>
      }
    />
  );

  // The order counts. Loading comes before the error, so a retry shows the skeleton instead of the
  // old failure, and the error comes before the empty states, so a failed search isn't reported as
  // one without matches. An empty array means the search answered; undefined means none has.
  if (!hasHits) {
    if (loading) return <Skeleton label={text.searchLoading} />;
    if (error) return error;
    return hits ? (
      <EmptyState
        ref={exposureRef}
        illustration="search"
        className="kx-file-browser-search__no-results"
        title={hasMore ? text.searchIncomplete : text.searchEmpty}
      />
    ) : (
      <EmptyState
        illustration="search"
        className="kx-file-browser-search__empty"
        title={text.searchEmptyTitle}
        description={text.searchHint}
      />
    );
  }
  // Old hits stay visible during a refetch, and loading is announced through hidden text alone.
  // The row for further matches sits outside the listbox because it isn't an option that can be
  // chosen.
  return (
    <>
      {error}
      {loading && (
        <p className="kx-visually-hidden" role="status">
          {text.searchLoading}
        </p>
      )}
      <div ref={exposureRef} className="kx-file-browser-search__list">
        <div id={id} role="listbox" aria-label={text.searchTitle}>
          {hits.map((hit, index) => (
            <SearchResultRow
              // biome-ignore lint/suspicious/noArrayIndexKey: a server may report one line twice
              key={`${hit.uri}:${hit.line}:${index}`}
              id={`${id}-${index}`}
              hit={hit}
              query={query}
              isActive={index === activeIndex}
              onActivate={() => onActivate(index)}
              onOpen={() => onOpen(hit)}
            />
          ))}
        </div>
        {hasMore && <MoreExistsRow />}
      </div>
    </>
  );
}

interface SearchResultRowProps {
  /**
   * Must be the list id, a hyphen and the index, because useResultNavigation builds the same
   * string to scroll to the row and to name it as the active descendant.
   */
  id: string;
  hit: SearchHit;
  query: string;
  isActive: boolean;
  onActivate(): void;
  onOpen(): void;
}

function SearchResultRow({ id, hit, query, isActive, onActivate, onOpen }: SearchResultRowProps) {
  const { name, location } = describeHit(hit);
  const iconClass = 'kx-file-browser-search__icon';
  // Preventing the default of mousedown keeps the focus in the search field, where the arrow keys
  // are handled. Activation follows pointer movement, not entering, since the list may scroll
  // under a resting pointer while the keys are in use. The isActive check spares a state update
  // for each further move on the same row.
  return (
    <button
      id={id}
      type="button"
      role="option"
      className="kx-file-browser-search__result"
      aria-selected={isActive}
      tabIndex={-1}
      onMouseDown={(event) => event.preventDefault()}
      onPointerMove={({ pointerType }) => pointerType !== 'touch' && !isActive && onActivate()}
      onClick={onOpen}
    >
      {isDirectoryHit(hit) ? (
        <FolderIcon className={iconClass} />
      ) : (
        FileTypeIcon(uriBaseName(hit.uri), { className: iconClass })
      )}
      <span className="kx-file-browser-search__body">
        <span className="kx-file-browser-search__line">
          <span className="kx-file-browser-search__name" title={name}>
            <KeywordHighlight text={name} keyword={query} firstOnly />
          </span>
          <span className="kx-file-browser-search__uri" title={hit.uri}>
            {location}
          </span>
        </span>
        {hit.abstract && <span className="kx-file-browser-search__abstract">{hit.abstract}</span>}
      </span>
    </button>
  );
}

function Skeleton({ label }: { label: string }) {
  return (
    <div className="kx-file-browser-search__skeletons" aria-busy="true">
      <span className="kx-visually-hidden" role="status">
        {label}
      </span>
      {SKELETON_ROWS.map(({ key, width }) => (
        <div key={key} style={{ width }} />
      ))}
    </div>
  );
}
