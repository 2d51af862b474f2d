export const halvetBotInteractionTexts = {
  halvet_bot_interaction_directory_name_invalid:
    'Enter one directory name without path separators, URL reserved characters, or surrounding spaces.',
  halvet_bot_interaction_directory_not_writable: 'This directory is read-only. Choose another directory.',
  halvet_bot_interaction_directory_unavailable: 'Choose an existing directory',
  halvet_bot_interaction_directory_check_failed:
    'Could not verify the directory and write permission. Retry or choose another directory.',
  halvet_bot_interaction_directory_search: 'Directory name',
  halvet_bot_interaction_directory_selected: 'Selected target:',
  halvet_bot_interaction_directory_create: 'New subdirectory',
};
