import { type Dispatcher, FormData, type RequestInit, Response, request } from 'undici';

const WITHOUT_BODY = [204, 205, 304];

/** Whether a request sends a file, or a form that may hold one. */
export const sendsFile = ({ body }: RequestInit): boolean => body instanceof Blob || body instanceof FormData;

/** Like `fetch` without redirects, which would keep all that it has sent in memory until the response. */
export async function fetchWithFile(
  url: string,
  { method, headers, body, signal }: RequestInit,
  dispatcher: Dispatcher | undefined,
): Promise<Response> {
  const response = await request(url, {
    method: method as Dispatcher.HttpMethod,
    headers: headers as Record<string, string>,
    body: body as FormData,
    signal,
    dispatcher,
  }).catch((cause) => {
    throw new TypeError('fetch failed', { cause });
  });
  const { statusCode: status, statusText } = response;
  const isEmpty = WITHOUT_BODY.includes(status);
  if (isEmpty) await response.body.dump();
  return new Response(isEmpty ? null : response.body, {
    status,
    statusText,
    headers: Object.entries(response.headers).flatMap(([name, value]) =>
      [value ?? []].flat().map((each) => [name, each]),
    ),
  });
}
