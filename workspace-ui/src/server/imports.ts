import { type ImportResult, readImportResult } from '@shared/import-result';
import { recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { KxClientError } from '@workspace-ui/client/kx-client-error';
import { filledText } from './response-fields';

/** Uploads a file for a following import, and returns its id. */
export async function uploadTempFile(
  client: Pick<KxClient, 'request'>,
  file: File,
  options?: RequestOptions,
): Promise<string | undefined> {
  const body = new FormData();
  body.append('file', file);
  const path = ApiPaths.resourceTempUpload;
  return filledText(
    recordOrEmpty(await client.request({ method: 'POST', path, body, options })).temp_file_id,
  );
}

/** Submits an import. `request` is its JSON body, in which undefined fields are left out. */
export async function addResource(
  client: KxClient,
  request: object,
  options?: RequestOptions,
): Promise<ImportResult> {
  const { result, message } = await client.requestEnvelope({
    method: 'POST',
    path: ApiPaths.resources,
    body: request,
    options,
  });
  // An import can be refused inside a response that looks like a success.
  const accepted = message ? undefined : readImportResult(result);
  if (!accepted) throw new KxClientError({ code: 'UNKNOWN', message: message ?? '' });
  return accepted;
}
