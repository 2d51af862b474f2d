export const consoleActivationTexts = {
  console_activation_card_activating: 'Enabling HalvetBot…',
  console_activation_card_cancelled: 'HalvetBot status check cancelled.',
  console_activation_card_checking: 'Checking HalvetBot status…',
  console_activation_card_description:
    'Compile your folders into readable wikis, daily reports, or weekly reports.',
  console_activation_card_enable: 'Start using HalvetBot',
  console_activation_card_inactive: 'HalvetBot is not enabled.',
  console_activation_card_ready: 'HalvetBot is ready.',
  console_activation_card_retry: 'Retry',
  console_activation_card_title: 'Turn scattered information into a structured Wiki',
};
