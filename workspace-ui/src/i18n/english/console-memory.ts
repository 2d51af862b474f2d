export const consoleMemoryTexts = {
  console_memory_commit_completed: 'Memory extraction completed.',
  console_memory_commit_empty: 'There are no new messages to extract memories from.',
  console_memory_commit_failed: 'Could not submit the session',
  console_memory_commit_retry_unconfirmed: 'Retry extraction',
  console_memory_commit_saved: 'Memories were generated and saved.',
  console_memory_commit_skipped: 'No new memories were generated.',
  console_memory_commit_storage_unavailable:
    'Browser storage is unavailable; long-term memory extraction is temporarily unavailable.',
  console_memory_commit_success: 'Long-term memory extracted',
  console_memory_commit_unconfirmed:
    'The previous memory extraction request could not be confirmed. Retry only if you want to submit it again.',
  console_memory_commit_view: 'View memory',
};
