/** No screen of the desktop application shows these texts. */
export const directorySelectionTexts = {
  directory_selection_close: 'Close',
  directory_selection_confirm: 'Confirm',
  directory_selection_description_report: 'Choose the directories to compile into a report.',
  directory_selection_description_wiki: 'Choose the directories to compile into a Wiki.',
  directory_selection_retry: 'Retry',
  directory_selection_title: 'Choose directories',
};
