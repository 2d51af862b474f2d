export const consoleLabelTexts = {
  console_labels_clear: 'New session',
  console_labels_command: 'Terminal',
  console_labels_description:
    'Connect your resources, memories and context to turn your data into usable knowledge.',
  console_labels_empty_history: 'No command history yet',
  console_labels_history: 'Command history',
  console_labels_mode: 'Panel mode',
};
