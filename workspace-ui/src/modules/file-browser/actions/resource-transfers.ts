/*
 * Moves files and packs between the server and the user's machine. A fetched blob is saved only if
 * the request has not been aborted meanwhile, so a late answer leaves no unexpected file. Failures
 * go to the caller as rejections.
 */
import { saveBlob } from '@ui-base/files/save-blob';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { downloadResource } from '@workspace-ui/server/content';
import { uploadTempFile } from '@workspace-ui/server/imports';
import { exportPack, importPack } from '@workspace-ui/server/packs';

/** Downloads a file and saves it under the last segment of its URI. */
export async function saveResource(client: KxClient, uri: string, options: RequestOptions): Promise<void> {
  const file = await downloadResource(client, uri, options);
  if (!options.signal?.aborted) saveBlob(file, savedName(uri));
}

/** Exports a directory and saves it as a pack. */
export async function savePack(client: KxClient, uri: string, options: RequestOptions): Promise<void> {
  const pack = await exportPack(client, uri, options);
  if (!options.signal?.aborted) saveBlob(pack, `${savedName(uri)}.kxpack`);
}

export async function uploadAndImportPack(
  client: KxClient,
  directoryUri: string,
  file: File,
  options: RequestOptions,
): Promise<void> {
  const id = await uploadTempFile(client, file, options);
  // The import refers to the upload by this id, so without one it is not started.
  if (!id) throw new Error('Invalid upload response');
  await importPack(client, directoryUri, id, options);
}

const savedName = (uri: string) => uri.slice(uri.lastIndexOf('/') + 1) || 'resource';
