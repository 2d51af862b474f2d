/*
 * Renders the side panel that edits a search's filters: scopes, levels, a time range and, in grep
 * mode, whether case counts. It keeps no filter values of its own. They arrive in `filters`, and
 * each edit hands a complete new object to `onChange`, so a control changes only once the parent
 * passes that object back. The search mode decides whether several scopes may be chosen and
 * whether the level and time filters are enabled.
 */
import './advanced-search-panel.css';
import { Button } from '@ui-base/controls/primitives/button';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { Checkbox } from '@workspace-ui/components/checkbox/checkbox';
import { DatePicker } from '@workspace-ui/components/date-picker/date-picker';
import { Radio } from '@workspace-ui/components/fields/radio';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import type { SearchMode } from '@workspace-ui/server/search';
import { type ReactNode, useId } from 'react';
import type { BrowserTexts } from '../../texts/browser-labels';
import { EMPTY_FILTERS, isVectorMode, type SearchFilters, toggleScope } from '../search-filters';
import { ScopeChoice } from './scope-choice';
import { ScopePicker } from './scope-picker';

interface FilterProps {
  text: BrowserTexts;
  mode: SearchMode;
  filters: SearchFilters;
  /**
   * Takes the complete filters, not a patch. Callers spread the current ones first, or the fields
   * they leave out would be lost.
   */
  onChange(filters: SearchFilters): void;
}

interface ScopeFilterProps extends FilterProps {
  /**
   * When this is empty, a notice that scopes are unsupported takes the place of the choices and
   * the picker.
   */
  scopeRoots: readonly string[];
  requestOptions?: RequestOptions;
}

/**
 * `onClose` is split off and the rest travels on as `filter`, so both filter groups work with the
 * same values and callback. The clear button swaps in EMPTY_FILTERS as a whole instead of merging
 * it, so no earlier choice survives.
 */
export function AdvancedSearchPanel({
  scopeRoots,
  requestOptions,
  onClose,
  ...filter
}: ScopeFilterProps & { onClose(): void }) {
  const { text, mode, filters, onChange } = filter;
  return (
    <aside className="kx-file-browser-search__advanced" aria-label={text.searchAdvanced}>
      <header>
        <h3>{text.searchAdvanced}</h3>
        <Button
          variant="text"
          size="small"
          className="kx-file-browser-search__advanced-clear"
          onClick={() => onChange(EMPTY_FILTERS)}
        >
          {text.searchClear}
        </Button>
        <Button
          variant="text"
          size="small"
          className="kx-file-browser-search__advanced-close"
          aria-label={text.searchAdvanced}
          onClick={onClose}
        >
          <RemoveIcon width={14} height={14} aria-hidden="true" />
        </Button>
      </header>
      <ScopeFilterGroup {...filter} scopeRoots={scopeRoots} requestOptions={requestOptions} />
      <LevelAndTimeFilters {...filter} />
      {mode === 'grep' && (
        <Checkbox
          checked={filters.caseInsensitive}
          onChange={(caseInsensitive) => onChange({ ...filters, caseInsensitive })}
        >
          {text.searchIgnoreCase}
        </Checkbox>
      )}
    </aside>
  );
}

function ScopeFilterGroup({ text, mode, filters, scopeRoots, requestOptions, onChange }: ScopeFilterProps) {
  // Ties the root radios into one native group. The picker's menu uses an id of its own, so its
  // radios don't uncheck these.
  const groupName = useId();
  const multiple = isVectorMode(mode);
  // The root choices and the picker both write through this, so chosen roots and deeper
  // directories share one list.
  const setScopes = (scopes: readonly string[]) => onChange({ ...filters, scopes });
  // The picker's key joins `multiple` and the roots, as in `true a,b` for the roots a and b. A
  // change of either remounts the picker, which drops an open menu and its unconfirmed choice
  // instead of carrying them into a mode with other rules.
  return (
    <FilterGroup title={text.searchScopes}>
      {scopeRoots.map((root) => (
        <ScopeChoice
          key={root}
          groupName={groupName}
          multiple={multiple}
          checked={filters.scopes.includes(root)}
          onToggle={() => setScopes(toggleScope(filters.scopes, root, multiple))}
        >
          <span className="kx-file-browser-search__option-uri">{displayHalvetUri(root)}</span>
        </ScopeChoice>
      ))}
      {scopeRoots.length ? (
        <ScopePicker
          key={`${multiple} ${scopeRoots}`}
          text={text}
          roots={scopeRoots}
          scopes={filters.scopes}
          multiple={multiple}
          requestOptions={requestOptions}
          onChange={setScopes}
        />
      ) : (
        <p className="kx-file-browser-search__group-empty">{text.searchScopesUnsupported}</p>
      )}
    </FilterGroup>
  );
}

function LevelAndTimeFilters({ text, mode, filters, onChange }: FilterProps) {
  const { levels, timeField, since, until } = filters;
  const groupName = useId();
  const disabled = !isVectorMode(mode);
  const note = disabled ? text.searchFilterUnsupported : undefined;
  // A level is the index of its label. Checking 1 when `levels` is [0, 2] gives [0, 2, 1], sorted
  // to [0, 1, 2]. The spread makes a copy, so the sort doesn't reorder the array in the props. The
  // default sort compares as text, which matches the numeric order for single digits only.
  const setLevel = (level: number, checked: boolean) =>
    onChange({
      ...filters,
      levels: checked ? [...levels, level].sort() : levels.filter((other) => other !== level),
    });
  // Replaces the field alone, so dates already picked stay when the user switches between creation
  // and update time.
  const timeRadio = (field: SearchFilters['timeField'], label: string) => (
    <Radio
      name={groupName}
      value={field}
      checked={timeField === field}
      disabled={disabled}
      onChange={() => onChange({ ...filters, timeField: field })}
    >
      {label}
    </Radio>
  );
  // The date pickers appear once a time field is chosen, as a range means nothing without one.
  // Each gets the other's date as its bound: `until` is the latest start and `since` the earliest
  // end.
  return (
    <>
      <FilterGroup title={text.searchLevels} note={note}>
        <div className="kx-file-browser-search__levels">
          {text.searchLevelLabels.map((label, level) => (
            <Checkbox
              key={label}
              checked={levels.includes(level)}
              disabled={disabled}
              onChange={(checked) => setLevel(level, checked)}
            >
              {label}
            </Checkbox>
          ))}
        </div>
      </FilterGroup>
      <FilterGroup title={text.searchTime} note={note}>
        {timeRadio('created_at', text.searchCreatedAt)}
        {timeRadio('updated_at', text.searchUpdatedAt)}
        {timeField && (
          <div className="kx-file-browser-search__dates">
            <DatePicker
              aria-label={text.searchSince}
              placeholder={text.searchSince}
              value={since}
              maxDate={until}
              onChange={(date) => onChange({ ...filters, since: date })}
            />
            <DatePicker
              aria-label={text.searchUntil}
              placeholder={text.searchUntil}
              value={until}
              minDate={since}
              onChange={(date) => onChange({ ...filters, until: date })}
            />
          </div>
        )}
      </FilterGroup>
    </>
  );
}

/**
 * A fieldset with a legend, so that assistive technology announces the title with the controls
 * inside. An empty note draws no paragraph.
 */
function FilterGroup({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  return (
    <fieldset>
      <legend>{title}</legend>
      {note && <p className="kx-file-browser-search__group-note">{note}</p>}
      {children}
    </fieldset>
  );
}
