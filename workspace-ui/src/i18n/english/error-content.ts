export const errorContentTexts = {
  error_content_copied: 'Copied',
  error_content_copy_details: 'Copy details',
  error_content_copy_failed: 'Copy failed',
  error_content_details: 'View details',
  error_content_details_title: 'Diagnostics',
  error_content_hide_details: 'Hide details',
  error_content_not_updated_since: 'Not updated since {time}',
};
