import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';

const MEBIBYTE = 1024 * 1024;

/** The server's limit for a request, less room for the multipart envelope. */
export const LOCAL_UPLOAD_MAX_FILE_BYTES = 200 * MEBIBYTE - 32 * 1024;

export const LOCAL_UPLOAD_MAX_RESOURCE_COUNT = 50;

/** Returns the error text for a file that is too large. */
export function validateLocalUploadFile(
  { size }: Pick<File, 'size'>,
  language: InterfaceLanguage,
): string | undefined {
  if (size <= LOCAL_UPLOAD_MAX_FILE_BYTES) return undefined;
  const limit = `${Math.round(LOCAL_UPLOAD_MAX_FILE_BYTES / MEBIBYTE)}MB`;
  return pickText(language, `最大支持 ${limit}`, `Max size: ${limit}`);
}
