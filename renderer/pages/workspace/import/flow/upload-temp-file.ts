import { DesktopApi } from '@renderer/platform/ipc/desktop-api';

/** Returns the temporary file's id. Throws the refusal's text, or `fallback` if it has none. */
export async function uploadTempFile(
  file: File,
  targetKey: string,
  fallback: string,
  signal?: AbortSignal,
): Promise<string> {
  const { ok, tempFileId, error } = await DesktopApi.workbench.uploadTempFile(
    { bodyFile: file, targetKey },
    signal,
  );
  if (!ok || !tempFileId) throw new Error(error || fallback);
  return tempFileId;
}
