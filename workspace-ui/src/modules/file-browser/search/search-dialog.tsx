/*
 * Ties the parts of the file search together inside a dialog and owns the mode and the chosen
 * filters they share. Typed text goes through useSearchField, which yields a query once typing
 * pauses. That query, the mode and the filters drive useFileSearch, and its result is merged into
 * one array of hits. The list draws that array and useResultNavigation steps through it, so both
 * must get the same array and the same list id. Opening a hit, by key or by click, ends in
 * openHit.
 */
import './search-dialog.css';
import type { UiLocale } from '@ui-base/language/ui-language';
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { translate } from '@workspace-ui/i18n/translate';
import { MonitoringFlowProvider } from '@workspace-ui/monitoring/monitoring-context';
import type { SearchHit, SearchMode } from '@workspace-ui/server/search';
import { type RefObject, useId, useMemo, useRef, useState } from 'react';
import { lineAnchor } from '../preview/line-anchor';
import type { BrowserTexts } from '../texts/browser-labels';
import { AdvancedSearchPanel } from './filters/advanced-search-panel';
import {
  adaptFiltersToMode,
  countFilters,
  EMPTY_FILTERS,
  isCoveredBy,
  isVectorMode,
  searchScopeRoots,
} from './search-filters';
import { SearchHeader, SearchSummary } from './search-header';
import { mergeSearchHits } from './search-result';
import { SearchResultList } from './search-result-list';
import { useFileSearch } from './use-file-search';
import { useResultNavigation, useSearchField } from './use-search-field';

export interface SearchDialogProps {
  open: boolean;
  rootUri?: string;
  /** Gets the focus back when the element that had it is gone. */
  triggerRef?: RefObject<HTMLElement | null>;
  locale?: UiLocale;
  text: BrowserTexts;
  requestOptions?: RequestOptions;
  /**
   * Held by the owner, not by the body, so it isn't reset when the body unmounts on closing.
   */
  advancedOpen: boolean;
  onToggleAdvanced(open: boolean): void;
  onOpenResource(uri: string, options: { anchor?: string }): void;
  onClose(): void;
}

/** Finds files by meaning, content or name. The body unmounts with the dialog, so each opening starts empty. */
export function SearchDialog(props: SearchDialogProps) {
  const { open, text, advancedOpen, triggerRef, locale, onClose } = props;
  // Created out here because the dialog needs it for the initial focus, while the element itself
  // is rendered by the header inside the body.
  const input = useRef<HTMLInputElement>(null);
  return (
    <Dialog
      open={open}
      title={text.searchTitle}
      closeLabel={text.searchDismiss}
      className={classNames('kx-file-browser-search', advancedOpen && 'kx-file-browser-search--advanced')}
      triggerRef={triggerRef}
      initialFocusRef={input}
      locale={locale}
      onClose={onClose}
    >
      <SearchBody {...props} input={input} />
    </Dialog>
  );
}

function SearchBody(props: SearchDialogProps & { input: RefObject<HTMLInputElement | null> }) {
  const { open, rootUri, text, requestOptions, advancedOpen, onToggleAdvanced, input } = props;
  const listId = useId();
  const emit = useEmitEvent();
  const exposureRef = useExposureEvent('file_browser_search_dialog_show');
  const field = useSearchField(open);
  const [mode, setMode] = useState<SearchMode>('find');
  const [chosenFilters, setFilters] = useState(EMPTY_FILTERS);
  const scopeRoots = searchScopeRoots(rootUri);
  const filters = {
    ...chosenFilters,
    scopes: chosenFilters.scopes.filter((scope) => isCoveredBy(scope, scopeRoots)),
  };

  const { result, loading, failure, retry, monitoring } = useFileSearch({
    mode,
    text: field.query,
    filters,
    rootUri,
    requestOptions,
  });
  // The memo matters for more than speed: useResultNavigation compares this array by identity, so
  // a new one on each render would put the active row back to 0.
  const hits = useMemo(() => (result ? mergeSearchHits(result) : []), [result]);
  const hasMore = result?.hasMore === true;
  const focusField = () => input.current?.focus();
  // The line is compared with undefined rather than tested for truth, so that a hit without a line
  // opens with no anchor and any number yields one.
  const openHit = ({ uri, line }: SearchHit) => {
    emit('file_browser_search_result_select');
    props.onClose();
    props.onOpenResource(uri, { anchor: line === undefined ? undefined : lineAnchor(line) });
  };
  // Without a failure onRetry is undefined, so Enter in a field that has no hits does nothing.
  const navigation = useResultNavigation({
    hits,
    listId,
    isComposing: field.isComposing,
    onOpen: openHit,
    onRetry: failure && retry,
  });

  // The two sets of input props have no key in common. If both defined onKeyDown, say, the later
  // spread would silently replace the earlier one. The list gets undefined instead of an empty
  // array until a result exists, which is how it tells "not searched yet" from "nothing found".
  return (
    <div ref={exposureRef} className="kx-file-browser-search__frame">
      <SearchHeader
        text={text}
        inputProps={{ ...field.inputProps, ...navigation.inputProps, ref: input }}
        mode={mode}
        filterCount={countFilters(filters)}
        advancedOpen={advancedOpen}
        onToggleAdvanced={onToggleAdvanced}
        onModeChange={(next) => {
          setMode(next);
          // Adapts to next because mode still holds the old value in this closure. Going from find
          // with two scopes and one level to grep keeps the first scope and drops the rest, and
          // switching back doesn't restore them.
          setFilters(adaptFiltersToMode(filters, next));
          focusField();
        }}
      />
      <div className="kx-file-browser-search__content">
        <div className="kx-file-browser-search__results">
          {!field.isBlank && (
            <SearchSummary text={text} mode={mode} count={result && hits.length} hasMore={hasMore} />
          )}
          <MonitoringFlowProvider
            operation={monitoring}
            unobservedInput={result !== undefined && !monitoring}
          >
            <ErrorBoundary
              monitoringRegion="search"
              message={translate('file_browser_render_errors_search', '搜索结果显示失败')}
              resetKeys={[rootUri, field.query, mode]}
            >
              <SearchResultList
                id={listId}
                text={text}
                query={field.query}
                hits={result && hits}
                hasMore={hasMore && !isVectorMode(mode)}
                loading={loading || field.isWaiting}
                failure={failure}
                activeIndex={navigation.activeIndex}
                onActivate={navigation.activate}
                onOpen={openHit}
                onRetry={() => {
                  // Retrying disables the button or replaces it with the skeleton, so the focus is
                  // moved to the field first.
                  focusField();
                  retry();
                }}
              />
            </ErrorBoundary>
          </MonitoringFlowProvider>
        </div>
        {advancedOpen && (
          <AdvancedSearchPanel
            text={text}
            mode={mode}
            filters={filters}
            scopeRoots={scopeRoots}
            requestOptions={requestOptions}
            onChange={setFilters}
            onClose={() => {
              // The panel unmounts with whatever was focused in it, hence the move to the field.
              onToggleAdvanced(false);
              focusField();
            }}
          />
        )}
      </div>
    </div>
  );
}
