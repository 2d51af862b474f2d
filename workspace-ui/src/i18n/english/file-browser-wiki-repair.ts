export const fileBrowserWikiRepairTexts = {
  file_browser_wiki_manual_conflict_metadata_invalid:
    'The original conflict metadata is missing or invalid. Reload the file and try again.',
  file_browser_wiki_manual_conflict_record_mismatch:
    'The selected conflict has changed. Open it again before saving.',
  file_browser_wiki_manual_conflict_body_unchanged:
    'The Wiki body has not been modified; the selected conflict cannot be marked as fixed.',
  file_browser_wiki_manual_conflict_time_invalid:
    'The repair time cannot be earlier than the conflict discovery time.',
  file_browser_wiki_repair_file: 'Repair: {name}',
};
