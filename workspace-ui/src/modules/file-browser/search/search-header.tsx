/*
 * Draws the top row of the search dialog and the status line above the hits. Both components are
 * controlled: they keep no state, take the mode and counts as props, and report a chosen mode or a
 * toggled panel through callbacks. The mode decides the placeholder, the hint and how a cut-off
 * count is worded.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { lineIcon } from '@ui-base/icons/line-art';
import { useUiLocale } from '@ui-base/language/locale-context';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { SearchIcon } from '@workspace-ui/icons/interface-icons';
import type { SearchMode } from '@workspace-ui/server/search';
import type { ComponentProps } from 'react';
import type { BrowserTexts } from '../texts/browser-labels';
import { isVectorMode, SEARCH_MODES } from './search-filters';

interface SearchHeaderProps {
  text: BrowserTexts;
  /**
   * Spread before the header's own attributes, so a className, aria-label or placeholder passed in
   * here is overridden.
   */
  inputProps: ComponentProps<'input'>;
  mode: SearchMode;
  filterCount: number;
  advancedOpen: boolean;
  onModeChange(mode: SearchMode): void;
  onToggleAdvanced(open: boolean): void;
}

/**
 * Made once for the module. Calling lineIcon while rendering would yield a new component type each
 * time, and React would remount the icon.
 */
const FilterIcon = lineIcon(16, 'M2.5 4h11m-9 4h7m-5 4h3');

export function SearchHeader(props: SearchHeaderProps) {
  const { text, inputProps, mode, filterCount, advancedOpen, onModeChange, onToggleAdvanced } = props;
  const count = filterCount.toLocaleString(useUiLocale());
  const modeLabel = text.searchCurrentModeLabel(mode);
  // The button shows just an icon and a badge that is hidden from assistive technology, so the
  // label has to carry the count. With 0 filters the plain label is used and the badge is left
  // out.
  const advancedLabel = filterCount
    ? text.searchAdvancedLabelWithCount(text.searchAdvancedLabel, count)
    : text.searchAdvancedLabel;
  return (
    <div className="kx-file-browser-search__header">
      <SearchIcon width={16} height={16} />
      <input
        {...inputProps}
        className="kx-file-browser-search__input"
        aria-label={text.searchTitle}
        placeholder={text.searchModePlaceholders[mode]}
        autoComplete="off"
        spellCheck={false}
      />
      <Select
        variant="simple"
        alignment="end"
        className="kx-file-browser-search__switch"
        popupClassName="kx-file-browser-search__menu"
        aria-label={modeLabel}
        value={[mode]}
        renderValue={() => modeLabel}
        onChange={([chosen]) => onModeChange(chosen as SearchMode)}
      >
        {SEARCH_MODES.map((option) => (
          <SelectOption
            key={option}
            value={option}
            label={option}
            className="kx-file-browser-search__menu-item"
          >
            <span className="kx-file-browser-search__menu-name">{option}</span>
            <span className="kx-file-browser-search__menu-hint">{text.searchModeHints[option]}</span>
          </SelectOption>
        ))}
      </Select>
      <Button
        variant="text"
        className="kx-file-browser-search__advanced-toggle"
        aria-label={advancedLabel}
        title={advancedLabel}
        aria-expanded={advancedOpen}
        onClick={() => onToggleAdvanced(!advancedOpen)}
      >
        <FilterIcon aria-hidden="true" />
        {filterCount > 0 && (
          <span className="kx-file-browser-search__filter-count" aria-hidden="true">
            {count}
          </span>
        )}
      </Button>
    </div>
  );
}

export function SearchSummary({
  text,
  mode,
  count,
  hasMore,
}: {
  text: BrowserTexts;
  mode: SearchMode;
  /**
   * Absent until a search has answered, which differs from 0.
   */
  count?: number;
  hasMore: boolean;
}) {
  // A cut-off list in find or search is worded as the best results, since those modes rank. In
  // grep and glob it is worded as a count or more.
  const countCutOff = isVectorMode(mode) ? text.searchBestResults : text.searchResultCountOrMore;
  const describeCount = hasMore ? countCutOff : text.searchResultCount;
  // A count of 0 is shown when the search was complete, but not when hasMore is set, because
  // matches may then exist although none is listed.
  return (
    <p className="kx-file-browser-search__summary" role="status">
      {count !== undefined && (count > 0 || !hasMore) && <span>{`${describeCount(count)}・`}</span>}
      <span className="kx-file-browser-search__mode-chip">{mode}</span>
      {isVectorMode(mode) ? text.vectorSummaryHints[mode] : text.searchModeHints[mode]}
    </p>
  );
}
