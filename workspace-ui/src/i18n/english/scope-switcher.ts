export const scopeSwitcherTexts = {
  scope_switcher_current: '{name}: {value}',
  scope_switcher_empty: 'No options',
  scope_switcher_error: 'Unable to load options',
  scope_switcher_loading: 'Loading…',
  scope_switcher_no_match: 'No matches',
  scope_switcher_search_placeholder: 'Search',
};
