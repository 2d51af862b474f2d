import { saveBlob } from '@ui-base/files/save-blob';
import { recordOrEmpty } from '@ui-base/records/plain-object';
import { hasZipMagic } from '@ui-base/resource-uri/pack-file';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { downloadResource } from '@workspace-ui/server/files';

/** Downloads a file and saves it under the last segment of its URI. */
export async function saveResource(client: KxClient, uri: string, options: RequestOptions): Promise<void> {
  const file = await downloadResource(client, uri, options);
  if (!options.signal?.aborted) saveBlob(file, savedName(uri));
}

/** Exports a directory and saves it as a pack. */
export async function savePack(client: KxClient, uri: string, options: RequestOptions): Promise<void> {
  const pack = await client.request<Blob>({
    method: 'POST',
    path: ApiPaths.packExport,
    body: { uri },
    responseType: 'blob',
    options,
  });
  // A proxy's login page must not be saved as the user's backup.
  if (!(await hasZipMagic(pack))) throw new Error('Invalid pack export response');
  if (!options.signal?.aborted) saveBlob(pack, `${savedName(uri)}.kxpack`);
}

export async function uploadAndImportPack(
  client: KxClient,
  directoryUri: string,
  file: File,
  options: RequestOptions,
): Promise<void> {
  const form = new FormData();
  form.append('file', file);
  const upload = await client.request({
    method: 'POST',
    path: ApiPaths.resourceTempUpload,
    body: form,
    options,
  });
  const { temp_file_id } = recordOrEmpty(upload);
  if (typeof temp_file_id !== 'string' || !temp_file_id) throw new Error('Invalid upload response');
  const body = { temp_file_id, parent: directoryUri };
  await client.request({ method: 'POST', path: ApiPaths.packImport, body, options });
}

export async function deleteResource(client: KxClient, uri: string, options: RequestOptions): Promise<void> {
  await client.request({ method: 'DELETE', path: ApiPaths.fsRm, query: { uri, wait: true }, options });
}

const savedName = (uri: string) => uri.slice(uri.lastIndexOf('/') + 1) || 'resource';
