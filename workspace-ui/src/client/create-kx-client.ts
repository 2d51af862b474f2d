import { isRefusal, readEnvelope, type ServerEnvelope } from '@shared/server-envelope';
import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { translate } from '@workspace-ui/i18n/translate';
import { EVENT_STREAM_TYPE, EventStream } from './event-stream';
import { identityHeaderRecord, resolveMergedIdentity } from './identity';
import { isHarmlessRequest } from './is-read-request';
import type {
  ApiRequest,
  ClientStream,
  EnvelopeResult,
  FetchFunction,
  KxClient,
  RequestOptions,
} from './kx-client';
import { invalidResponse, isKxClientError, KxClientError } from './kx-client-error';
import { isPageInPlaceOf, refusalInDownload } from './refused-download';
import { buildRequestError } from './request-error';
import { readRequestObserver } from './request-observer';
import { buildQueryString, joinUrl } from './request-url';
import { readBodyBlob, readBodyText, toNetworkError } from './response-body';

const NO_CONTENT = 204;

/** The options of one request, merged over the client's. */
interface EffectiveConfig {
  baseURL: string;
  credentials: RequestCredentials;
  headers: Record<string, string>;
  signal?: AbortSignal;
}

export function createKxClient(options: RequestOptions = {}): KxClient {
  // Call it unbound: the browser's fetch throws for any other `this`.
  const fetch = options.fetch ?? (globalThis.fetch as FetchFunction | undefined);
  if (!fetch) {
    throw new Error(
      'createKxClient needs a fetch implementation. Pass `fetch` on platforms without a global one.',
    );
  }

  const send = async (request: ApiRequest, config: EffectiveConfig, accept?: string): Promise<Response> => {
    const url = joinUrl(config.baseURL, request.path) + buildQueryString(request.query);
    const init = buildFetchInit(request, config, accept);
    const watched = readRequestObserver(request)?.watch(fetch) ?? fetch;
    try {
      return await watched(url, init);
    } catch (error) {
      return toNetworkError(error, config.signal);
    }
  };

  const requestEnvelope = async <T>(request: ApiRequest): Promise<EnvelopeResult<T>> => {
    if (request.responseType === 'blob') {
      throw new KxClientError({
        code: 'INVALID_REQUEST',
        message: 'requestEnvelope does not support responseType: blob',
      });
    }
    const config = await resolveRequestConfig(options, request.options);
    const response = await send(request, config);
    if (response.ok) request.onHeaders?.(response.headers);
    return readResult(response, request, config.signal) as Promise<EnvelopeResult<T>>;
  };

  const requestBlob = async (request: ApiRequest): Promise<Blob> => {
    const config = await resolveRequestConfig(options, request.options);
    const response = await send(request, config);
    if (!response.ok) throw buildRequestError(response, await readBody(response, config.signal));
    request.onHeaders?.(response.headers);
    const blob = await readBodyBlob(response, config.signal);
    // A download names its file by `uri`, and an earlier version by `path`. A pack has neither.
    const uri = String(request.query?.uri ?? request.query?.path ?? '');
    const refusal = await refusalInDownload(uri, response, blob);
    if (refusal) throw buildRequestError(response, refusal);
    if (uri && isPageInPlaceOf(uri, response)) {
      const message = translate('request_error_page_for_file', '服务器返回的是网页，而不是该文件');
      throw invalidResponse(message, { statusCode: response.status });
    }
    return blob;
  };

  return {
    baseURL: options.baseURL ?? '',
    requestEnvelope: (request) => withHarmlessErrors(request, requestEnvelope(request)),
    request: <T>(request: ApiRequest) =>
      withHarmlessErrors(
        request,
        request.responseType === 'blob'
          ? (requestBlob(request) as Promise<T>)
          : requestEnvelope<T>(request).then(({ result }) => result),
      ),
    async stream(request) {
      const aborter = new AbortController();
      const config = await resolveRequestConfig(options, request.options);
      const signal = config.signal ? AbortSignal.any([config.signal, aborter.signal]) : aborter.signal;
      const response = await send(request, { ...config, signal }, EVENT_STREAM_TYPE);
      return openStream(response, signal, () => aborter.abort());
    },
  };
}

/** Notes on an error that its request can't have changed anything. */
async function withHarmlessErrors<T>({ method, path }: ApiRequest, response: Promise<T>): Promise<T> {
  try {
    return await response;
  } catch (error) {
    const isHarmless = isKxClientError(error) && isHarmlessRequest(method, path);
    throw isHarmless ? Object.assign(error, { isHarmless }) : error;
  }
}

async function resolveRequestConfig(
  client: RequestOptions,
  request: RequestOptions = {},
): Promise<EffectiveConfig> {
  return {
    baseURL: request.baseURL ?? client.baseURL ?? '',
    credentials: client.credentials ?? 'include',
    headers: identityHeaderRecord(await resolveMergedIdentity(client, request)),
    signal: request.signal ?? client.signal,
  };
}

function buildFetchInit(
  { method, body, headers: own = {} }: ApiRequest,
  { credentials, headers: identity, signal }: EffectiveConfig,
  accept?: string,
): RequestInit {
  const isForm = body instanceof FormData;
  const headers: Record<string, string> = {};
  if (accept) headers.accept = accept;
  if (body !== undefined) headers['content-type'] = 'application/json';
  for (const [name, value] of Object.entries({ ...own, ...identity })) headers[name.toLowerCase()] = value;
  // The browser sets a form's content type itself, including the multipart boundary.
  if (isForm) delete headers['content-type'];
  return { method, headers, body: isForm ? body : JSON.stringify(body), credentials, signal };
}

const readBody = async (response: Response, signal?: AbortSignal): Promise<ServerEnvelope> =>
  readEnvelope(response.status, await readBodyText(response, signal));

async function readResult(
  response: Response,
  { method }: ApiRequest,
  signal?: AbortSignal,
): Promise<EnvelopeResult> {
  const envelope = await readBody(response, signal);
  // A proxy's login page must not be mistaken for file content or a successful write.
  if (!envelope.ok) throw buildRequestError(response, envelope);
  // Callers that don't need a write's result would take an empty response for a success.
  if (method !== 'GET' && response.status !== NO_CONTENT && envelope.body == null) {
    const message = translate('request_error_no_confirmation', '服务器没有确认该请求');
    throw invalidResponse(message, { statusCode: response.status });
  }
  const { result, hasMore, message } = envelope;
  const { telemetry } = recordOrEmpty(envelope.body);
  return {
    result,
    hasMore,
    ...(isPlainObject(telemetry) && { telemetry }),
    ...(message && { message }),
  };
}

async function openStream(response: Response, signal: AbortSignal, abort: () => void): Promise<ClientStream> {
  const type = response.headers.get('content-type');
  const events = response.ok && type?.includes(EVENT_STREAM_TYPE) ? response.body : null;
  if (events) return new EventStream(events, signal, abort);
  const envelope = await readBody(response, signal);
  if (!response.ok || isRefusal(envelope.body)) throw buildRequestError(response, envelope);
  throw new KxClientError({
    code: 'UNEXPECTED_CONTENT_TYPE',
    message: translate('request_error_no_stream', '服务器没有返回事件流（{type}）', { type: type || '-' }),
    statusCode: response.status,
    requestId: response.headers.get('x-request-id') ?? undefined,
    responseBody: typeof envelope.body === 'string' ? undefined : envelope.body,
  });
}
