import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import { readFileAsBase64 } from './read-file-as-base64';

/** Returns the temporary file's id. Throws the refusal's text, or `fallback` if it has none. */
export async function uploadTempFile(
  file: File,
  targetKey: string,
  fallback: string,
  signal?: AbortSignal,
): Promise<string> {
  const { ok, tempFileId, error } = await DesktopApi.workbench.uploadTempFile(
    {
      contentBase64: await readFileAsBase64(file),
      fileName: file.name,
      mimeType: file.type || 'application/octet-stream',
      targetKey,
    },
    signal,
  );
  if (!ok || !tempFileId) throw new Error(error || fallback);
  return tempFileId;
}
