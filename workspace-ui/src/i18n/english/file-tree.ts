export const fileTreeTexts = {
  file_tree_collapse: 'Collapse {name}',
  file_tree_empty: 'No files yet',
  file_tree_empty_directory: 'This folder is empty',
  file_tree_error: 'Failed to load',
  file_tree_expand: 'Expand {name}',
  file_tree_load_more: 'Load more',
  file_tree_loading: 'Loading…',
  file_tree_refresh: 'Refresh file tree',
  file_tree_retry: 'Retry',
  file_tree_search: 'Search files ⌘+K...',
  file_tree_shared: 'Shared',
  file_tree_system: 'System',
};
