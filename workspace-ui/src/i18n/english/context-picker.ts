export const contextPickerTexts = {
  context_picker_title: 'Select files or directories',
  context_picker_search: 'Search by name',
  context_picker_selected: 'Selected:',
  context_picker_unselected: 'Not selected',
  context_picker_clear_search: 'Clear search',
  context_picker_selected_count: '{count} selected',
  context_picker_cancel: 'Cancel',
  context_picker_confirm: 'Confirm',
  context_picker_empty: 'No matching files or directories',
};
