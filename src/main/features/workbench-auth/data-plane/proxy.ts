import type { Blob } from 'node:buffer';
import { chunksOf, readWhole } from '@desktop-kit/services/response-body';
import type { StreamSink } from '@shared/ipc-routes';
import {
  type ProxyFetchRequest,
  type ProxyFetchResponse,
  type ProxyResponseHead,
  type ProxyStreamFrame,
  REPLACED_FILE_HEADER,
} from '@shared/proxy';
import type { Response } from 'undici';
import { carriedBody, isBinaryContentType } from './carried-body';
import type { DataFetch, DataRequest } from './data-fetch';

/** The main process sets these headers for its own connection, or reads them itself. */
const DROPPED_HEADERS = ['host', 'content-length', 'origin', REPLACED_FILE_HEADER];

const LARGE_FILE_BYTES = 1_000_000;
/** Above the largest file that a preview reads. */
export const MAX_FILE_BYTES = 256 * 1024 * 1024;

/** Every request goes to the active server: only the path and query of an absolute URL are used. */
export function prepareProxyRequest(request: ProxyFetchRequest): [pathWithQuery: string, DataRequest] {
  const method = request.method.toUpperCase() || 'GET';
  const hasBody = method !== 'GET' && method !== 'HEAD';
  const bytes = request.bodyBase64 ? Buffer.from(request.bodyBase64, 'base64') : undefined;
  const body = (request.bodyFile as Blob | undefined) ?? bytes ?? request.body;
  const headers = Object.entries(request.headers ?? {}).filter(
    ([name]) => !DROPPED_HEADERS.includes(name.toLowerCase()),
  );
  return [
    pathWithQueryOf(request.path),
    { method, headers: Object.fromEntries(headers), ...(hasBody && body != null && { body }) },
  ];
}

/** With `streamsFiles`, a large file is streamed instead of buffered. */
export async function proxyDataPlaneFetch(
  dataFetch: DataFetch,
  request: ProxyFetchRequest,
  { streamsFiles = false, maxBytes = MAX_FILE_BYTES } = {},
): Promise<ProxyFetchResponse> {
  const response = await dataFetch(...prepareProxyRequest(request));
  const contentType = response.headers.get('content-type') ?? '';
  const isLarge = Number(response.headers.get('content-length')) >= LARGE_FILE_BYTES;
  if (streamsFiles && isLarge && isBinaryContentType(contentType)) {
    return {
      ...headOf(response),
      bodyText: '',
      bodyStream: response.body as ProxyFetchResponse['bodyStream'],
    };
  }
  return { ...headOf(response), ...carriedBody(await readWhole(response, maxBytes), contentType) };
}

/** Forwards each chunk of a response as it arrives. Returns a function that aborts the request. */
export function streamDataPlaneFetch(
  dataFetch: DataFetch,
  request: ProxyFetchRequest,
  sink: StreamSink<ProxyStreamFrame>,
): () => void {
  const abort = new AbortController();
  const { signal } = abort;

  const run = async () => {
    const [path, prepared] = prepareProxyRequest(request);
    const response = await dataFetch(path, { ...prepared, signal, isStream: true });
    if (signal.aborted) return response.body?.cancel();
    sink.next({ type: 'headers', ...headOf(response) });
    for await (const piece of chunksOf(response)) {
      if (signal.aborted) return;
      if (piece.length) sink.next({ type: 'chunk', chunkBase64: Buffer.from(piece).toString('base64') });
    }
    if (signal.aborted) return;
    sink.next({ type: 'end' });
    sink.complete();
  };
  run().catch((error) => {
    if (!signal.aborted) sink.error(error);
  });
  return () => abort.abort();
}

/** Returns headers with lower-case names. Cookies are withheld from the page, as in a browser. */
function collectResponseHeaders(headers: Response['headers']): Record<string, string> {
  return Object.fromEntries([...headers].filter(([name]) => name !== 'set-cookie'));
}

function headOf(response: Response): ProxyResponseHead {
  const { status, statusText, headers } = response;
  return { status, statusText, headers: collectResponseHeaders(headers) };
}

function pathWithQueryOf(path: string): string {
  if (/^https?:\/\//i.test(path)) {
    const { pathname, search } = new URL(path);
    return pathname + search;
  }
  return path.startsWith('/') ? path : `/${path}`;
}
