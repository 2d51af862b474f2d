import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { KxClientError } from '@workspace-ui/client/kx-client-error';
import { filledText } from './response-fields';

interface ImportSubmission {
  /** Where the resource will be. The server may create it later, in the task. */
  rootUri?: string;
  status?: string;
  taskId?: string;
}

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
): Promise<ImportSubmission> {
  const { result, message } = await client.requestEnvelope({
    method: 'POST',
    path: ApiPaths.resources,
    body: request,
    options,
  });
  // An import can be refused inside a response that looks like a success.
  if (message || !isPlainObject(result)) throw new KxClientError({ code: 'UNKNOWN', message: message ?? '' });
  const { root_uri, status, task_id } = result;
  return { rootUri: filledText(root_uri), status: filledText(status), taskId: filledText(task_id) };
}
