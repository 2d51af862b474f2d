import type { ProxyFetchResponse, ProxyResponseHead } from '@shared/proxy';
import { decodeBase64Bytes } from './base64-bytes';

const STATUSES_WITHOUT_BODY = [204, 205, 304];

/** They describe how the body came to the main process, not what the page gets. */
const DROPPED_HEADERS = ['content-encoding', 'transfer-encoding', 'content-length'];

export function hasBody({ status }: ProxyResponseHead): boolean {
  return !STATUSES_WITHOUT_BODY.includes(status);
}

/** The signal also ends what still arrives of a large file. */
export function buildResponse(answer: ProxyFetchResponse, signal?: AbortSignal | null): Response {
  const { bodyStream, bodyBase64, bodyText } = answer;
  if (bodyStream && signal) {
    return responseOf(answer, bodyStream.pipeThrough(new TransformStream(), { signal }));
  }
  return responseOf(answer, bodyStream ?? (bodyBase64 ? decodeBase64Bytes(bodyBase64) : bodyText));
}

/** The response of a headers frame; `body` delivers what follows. */
export function buildStreamResponse(head: ProxyResponseHead, body: ReadableStream<Uint8Array>): Response {
  return responseOf(head, body);
}

/** A header that the platform refuses must not cost the others. */
export function toResponseHeaders(record: Record<string, string>): Headers {
  const headers = new Headers();
  for (const [name, value] of Object.entries(record)) {
    if (DROPPED_HEADERS.includes(name.toLowerCase())) continue;
    try {
      headers.set(name, value);
    } catch {}
  }
  return headers;
}

export function createAbortError(): Error {
  return new DOMException('The operation was aborted.', 'AbortError');
}

function responseOf(head: ProxyResponseHead, body: BodyInit): Response {
  const { status, statusText, headers } = head;
  return new Response(hasBody(head) ? body : null, {
    status,
    statusText,
    headers: toResponseHeaders(headers),
  });
}
