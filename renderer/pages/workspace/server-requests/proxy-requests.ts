import { createProxyFetch } from '@renderer/platform/ipc/proxy-fetch';
import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { refusalInDownload } from '@workspace-ui/client/refused-download';
import { isRefusal } from '@workspace-ui/client/request-error';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import { httpErrorFromBody, invalidResponse } from './compile-request-error';

export interface ProxyJsonOptions {
  method?: string;
  headers?: Record<string, string>;
  /** Sent as JSON. */
  body?: unknown;
  signal?: AbortSignal;
}

export type QueryParams = Record<string, string | number | boolean | null | undefined>;

/** Sends a request through the main process, which adds the address and credentials of the active connection. */
const proxyFetch = createProxyFetch();

/** Returns the parsed response, or undefined for an empty one. Throws `CompileRequestError` for every refusal. */
export async function proxyJson(
  path: string,
  { method = 'GET', headers, body, signal }: ProxyJsonOptions = {},
): Promise<unknown> {
  const response = await proxyFetch(path, {
    method,
    signal,
    headers: body === undefined ? headers : { ...headers, 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  const text = await response.text();
  const json = parseJsonBody(text);
  if (!response.ok || isRefusal(json)) throw httpErrorFromBody(text, response.status, response.statusText);
  // A gateway's sign-in page arrives with status 200.
  if (json === undefined && text.trim()) throw invalidResponse('The server did not answer with JSON');
  return json;
}

/** Returns the `result` of a GET request's response envelope. */
export async function proxyGetResult(
  path: string,
  params: QueryParams = {},
  signal?: AbortSignal,
): Promise<unknown> {
  const envelope = await proxyJson(withQuery(path, params), { signal });
  if (!isPlainObject(envelope)) throw invalidResponse('The server sent no result');
  return envelope.result;
}

/** Returns the `result` of a POST request's response envelope, or undefined if the response has none. */
export async function proxyPostResult(
  path: string,
  options: Omit<ProxyJsonOptions, 'method'>,
): Promise<unknown> {
  return recordOrEmpty(await proxyJson(path, { ...options, method: 'POST' })).result;
}

export async function proxyBlob(
  path: string,
  signal?: AbortSignal,
): Promise<{ blob: Blob; headers: Headers }> {
  const response = await proxyFetch(path, { signal });
  const { ok, status, statusText, headers } = response;
  const blob = await response.blob();
  const query = new URLSearchParams(path.split('?')[1]);
  if (!ok || (await refusalInDownload(query.get('uri') ?? query.get('path') ?? '', response, blob))) {
    throw httpErrorFromBody(await blob.text(), status, statusText);
  }
  return {
    blob: blob.slice(0, blob.size, headers.get('content-type') ?? 'application/octet-stream'),
    headers,
  };
}

/** Appends the parameters that have a value. */
function withQuery(path: string, params: QueryParams): string {
  const given = Object.entries(params).flatMap(([name, value]) =>
    value == null ? [] : [[name, String(value)]],
  );
  return given.length ? `${path}?${new URLSearchParams(given)}` : path;
}
