export const consoleConversationTexts = {
  console_chat_bot_input_rejected: 'HalvetBot did not accept the follow-up input. Try again.',
  console_chat_bot_invalid_attachment:
    'Please upload the image via an HTTPS or data URL before sending it to the native HalvetBot.',
  console_chat_bot_invalid_event: 'HalvetBot returned an invalid streaming event',
  console_chat_bot_messages_missing: 'The server has lost some messages here',
  console_chat_bot_no_answer: 'The server did not answer in time',
  console_chat_bot_stream_truncated: 'The HalvetBot stream connection disconnected before completion.',
  console_feedback_history_failed: 'Could not load the conversation',
  console_feedback_history_loading: 'Loading conversation…',
  console_feedback_persist_failed: 'Could not save the conversation',
  console_feedback_request_failed: 'Conversation request failed',
  console_feedback_retry_history: 'Retry',
  generate_a_daily_newspaper_based_on_the_selected_directory_and_set_up_regular_up:
    'Generate a daily report based on the selected directory and set up regular updates',
  organize_the_files_in_the_selected_directory_into_a_wiki_:
    'Organize the files in the selected directory into a Wiki.',
};
