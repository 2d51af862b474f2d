/** No screen of the desktop application shows these texts. */
export const scopeCascadeTexts = {
  scope_cascade_error: 'Unable to load options',
  scope_cascade_level_names_1: 'Library',
  scope_cascade_level_names_2: 'Space',
  scope_cascade_level_names_3: 'User',
  scope_cascade_render_errors_selector: 'Scope selector could not be displayed.',
  scope_cascade_retry: 'Retry',
};
