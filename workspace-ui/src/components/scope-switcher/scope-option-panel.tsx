/*
 * Combines a search box with the option list and sets the focus when the panel opens. The host
 * owns the search text and the filtered options. Both parts are built here, then arranged by the
 * host's panel slot or, without one, stacked. Keys are caught on the surrounding group, so the
 * navigation works in either layout.
 */
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { SearchIcon } from '@workspace-ui/icons/interface-icons';
import { useLayoutEffect, useRef } from 'react';
import { enabledOptions, scopeOptionKeyNav } from './scope-option-keys';
import { ScopeOptionList, type ScopeOptionPanelProps } from './scope-option-list';

// Lists up to this length have no search box.
const MAX_OPTIONS_WITHOUT_SEARCH = 10;

export function ScopeOptionPanel(props: ScopeOptionPanelProps) {
  const { data, state, slots, actions, labels } = props;
  const group = useRef<HTMLDivElement>(null);
  const keyword = state.searchKeyword ?? '';
  const shown = data.visibleOptions ?? data.options;
  // Takes the largest number, so that filtering doesn't remove the search box: with 40 options of
  // which 3 are shown, the count stays 40.
  const count = Math.max(shown.length, data.options.length, data.total ?? 0);

  // Runs once, when the panel mounts. Later renders, such as those during typing, must not move
  // the focus.
  useLayoutEffect(() => {
    if (group.current) firstFocus(group.current).focus({ preventScroll: true });
  }, []);

  // Without a search callback there is no box, since typed text would have nowhere to go.
  const search = actions.onSearchKeywordChange &&
    (keyword.trim() !== '' || count > MAX_OPTIONS_WITHOUT_SEARCH) && (
      <TextInput
        type="search"
        size="small"
        className="kx-scope-switcher__search-field"
        prefix={<SearchIcon className="kx-scope-switcher__search-icon" width={14} height={14} />}
        placeholder={labels.searchPlaceholder}
        aria-label={labels.searchPlaceholder}
        autoComplete="off"
        value={keyword}
        onChange={(event) => actions.onSearchKeywordChange?.(event.target.value)}
      />
    );
  const list = <ScopeOptionList {...props} options={shown} keyword={keyword} />;

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div
      ref={group}
      role="group"
      tabIndex={-1}
      className="kx-scope-switcher__panel-inner"
      onKeyDownCapture={scopeOptionKeyNav}
    >
      {slots.renderPanel?.({ search, list }) ?? (
        <div className="kx-scope-switcher__panel-body">
          {search}
          {list}
        </div>
      )}
    </div>
  );
}

/**
 * Prefers the search box, then the selected option if it is enabled, then the first enabled one.
 * The group is the last resort, for example while the options load, and its tabIndex of -1 lets it
 * take the focus.
 */
function firstFocus(group: HTMLElement): HTMLElement {
  const options = enabledOptions(group);
  const selected = options.find((option) => option.matches('[aria-selected="true"]'));
  return group.querySelector('input') ?? selected ?? options[0] ?? group;
}
