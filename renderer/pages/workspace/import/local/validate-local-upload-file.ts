import type { LocalUploadTranslate } from './local-upload-texts';

const KIB = 1024;
const MIB = 1024 * KIB;

/** The server's limit for a request, less room for the multipart envelope. */
export const LOCAL_UPLOAD_MAX_FILE_BYTES = 200 * MIB - 32 * KIB;

/** Returns the error text for a file that is too large. */
export function validateLocalUploadFile(
  { size }: Pick<File, 'size'>,
  maxBytes: number,
  formatSize: (bytes: number) => string,
  translate: LocalUploadTranslate,
): string | undefined {
  if (size <= maxBytes) return undefined;
  const placeholder1 = formatSize(maxBytes).replace(/(\.0)? /, '');
  return translate('maximum_support_{placeholder1}', { placeholder1 }, '最大支持 {placeholder1}');
}

export function formatLocalFileSize(bytes: number): string {
  if (bytes < KIB) return `${bytes} B`;
  return bytes < MIB ? `${(bytes / KIB).toFixed(1)} KB` : `${(bytes / MIB).toFixed(1)} MB`;
}
