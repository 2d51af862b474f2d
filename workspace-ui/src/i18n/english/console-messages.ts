export const consoleMessageTexts = {
  console_grep_limit_reached: 'The search reached its limit. More matches may exist.',
  console_local_resource_import_help:
    'A web link or repository address can be imported directly. Running the command directly or passing only a local path opens the "Local Upload" page, where you can select a file or folder.',
  console_local_resource_import_summary:
    'Import a web URL or repository, or open Local upload for files and folders',
  console_messages_cancelled: 'Request cancelled; the server may still process an accepted operation.',
  console_messages_compile_named_run_inputs:
    'Use compile create to save inputs, then run compile with --compile-name alone.',
  console_messages_curly_quotes: '{value} (use straight quotes)',
  console_messages_duplicate_argument: 'Duplicate argument: {value}',
  console_messages_expected_uri: 'Expected a Halvet URI: {value}',
  console_messages_invalid_argument: 'Invalid {value}',
  console_messages_invalid_kxpack: 'Select a valid .kxpack file.',
  console_messages_invalid_kxpack_download: 'The server did not return a valid KXPack archive.',
  console_messages_line_break: 'the line break after the backslash (write the command on one line)',
  console_messages_local_resource_import_flags:
    'Use Local upload to configure the import, or use --temp-file-id to apply command options.',
  console_messages_local_resource_import_opened: 'Choose files or folders on the Local upload page.',
  console_messages_missing_argument: 'Missing {value}',
  console_messages_missing_upload_id: 'The upload did not return a temporary file ID.',
  console_messages_missing_value: 'Missing value: {value}',
  console_messages_no_file_chosen: 'No file was chosen, so nothing was sent.',
  console_messages_privacy_permission_denied: 'You do not have permission to run this privacy command.',
  console_messages_privacy_unavailable: 'This Quorindale server does not offer the privacy command.',
  console_messages_shell_syntax: 'Shell syntax is not supported.',
  console_messages_template_placeholder: 'Replace the placeholder {value} with the actual parameter value.',
  console_messages_unavailable_command: 'The current workbench does not support this command: {value}',
  console_messages_unclosed_quote: 'Unclosed quote or escape.',
  console_messages_unexpected_argument: 'Unexpected argument: {value}',
  console_messages_unanswered:
    'No confirmation arrived, so the command may have run. Check the result before you try again.',
  console_messages_unexpected_response:
    'The response was not recognized, so the command could not be confirmed.',
  console_messages_unknown_command: 'Unknown command. Enter kx help for available commands.',
  console_more_entries: 'The directory has more entries. Raise --node-limit to list them.',
  console_more_matches: 'There may be more matches. Raise --node-limit to list them.',
  console_no_tasks: 'No tasks',
  console_render_errors_command: 'Command panel could not be displayed.',
  console_render_errors_console: 'Console could not be displayed.',
  console_render_errors_toolbar: 'Toolbar could not be displayed.',
  console_task_result: 'Task result',
  console_telemetry_result: 'Telemetry: {value}',
};
