import { hasZipMagic } from '@ui-base/resource-uri/pack-file';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { post } from './requests';

/** Returns a directory as a pack. */
export async function exportPack(client: KxClient, uri: string, options?: RequestOptions): Promise<Blob> {
  const pack = await client.request<Blob>({
    method: 'POST',
    path: ApiPaths.packExport,
    body: { uri },
    responseType: 'blob',
    options,
  });
  // A proxy's login page must not be saved as the user's backup.
  if (!(await hasZipMagic(pack))) throw new Error('Invalid pack export response');
  return pack;
}

/** Unpacks an uploaded pack into a directory. */
export async function importPack(
  client: KxClient,
  directoryUri: string,
  tempFileId: string,
  options?: RequestOptions,
): Promise<void> {
  await post(client, ApiPaths.packImport, { temp_file_id: tempFileId, parent: directoryUri }, options);
}
