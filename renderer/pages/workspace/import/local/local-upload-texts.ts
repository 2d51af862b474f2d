/*
 * Supplies the interface texts of the local upload in English and passes through the Chinese ones
 * that callers hand over. `createLocalUploadTranslate` binds a language once and returns a
 * function that picks the text by key and then fills its placeholders. English is used for `en-US`
 * alone; every other language gets the caller's Chinese text.
 */
import type { InterfaceLanguage } from '@shared/preferences';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';

/** Returns the text of a key with its placeholders filled. `chinese` is the text in Chinese. */
export type LocalUploadTranslate = (
  key: keyof typeof LOCAL_UPLOAD_EN_TEXTS,
  params?: Record<string, string | number>,
  chinese?: string,
) => string;

/**
 * `LocalUploadTranslate` takes its allowed keys from this object, so renaming a key breaks its
 * callers at compile time. A name in braces has to match a key of `params`, which the compiler
 * doesn't check.
 */
const LOCAL_UPLOAD_EN_TEXTS = {
  add_file: 'Add file',
  add_folder: 'Add folder',
  at_the_same_time__it_supports_directory_upload__and_can_upload_up_to_100_files_a:
    'Folder upload is also supported (up to {local_upload_max_resource_count} files at a time)',
  delete: 'Delete',
  drag_files_here_or_click_the_buttons_below_to_upload:
    'Drag files here or click the buttons below to upload',
  ignored_more: ', and {count} more',
  ignored_paths: 'Hidden, temporary and build files are not uploaded: ',
  import_failed__please_try_again: 'Import failed. Please try again.',
  listed_of_total: 'Listed {count} of {total}; upload the others separately',
  'maximum_support_{placeholder1}': 'Max size: {placeholder1}',
  over_limit: 'Exceeds limit',
  processing: 'Processing',
  reading_local_files: 'Reading local files...',
  reading_local_files__please_try_later: 'Reading local files. Please wait before adding more.',
  same_name: 'Same name as another item; remove one',
  separator: ', ',
  support_pdf__word__excel__ppt__txt__csv__epub_and_other_documents__as_well_as_pn:
    'Supports PDF, Word, Excel, PPT, TXT, CSV, EPUB and other documents, as well as PNG, JPEG, GIF, SVG images;',
  the_file_to_be_uploaded_was_not_read: 'Could not read the selected file',
  unreadable_paths: 'Could not be read: ',
  upload_resources: 'Upload resources',
  '{placeholder1}/{local_upload_max_resource_count}_资源':
    '{placeholder1}/{local_upload_max_resource_count} resources',
};

export function createLocalUploadTranslate(language: InterfaceLanguage = 'zh-CN'): LocalUploadTranslate {
  // Without a `chinese` argument the key itself is the text outside English, so a key can be
  // visible to users and may hold placeholders too. With `en-US`, `listed_of_total` and `{ count:
  // 2, total: 5 }` give "Listed 2 of 5; upload the others separately".
  return (key, params = {}, chinese = key) =>
    fillPlaceholders(language === 'en-US' ? LOCAL_UPLOAD_EN_TEXTS[key] : chinese, params);
}

/** The message for a selection that fails to be read without a message of its own. */
export const unreadableText = (translate: LocalUploadTranslate): string =>
  translate('the_file_to_be_uploaded_was_not_read', {}, '未读取到待上传文件');
