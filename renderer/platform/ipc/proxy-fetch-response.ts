import type { ProxyFetchResponse, ProxyResponseHead } from '@shared/proxy';
import { decodeBase64Bytes } from './base64-bytes';

const STATUSES_WITHOUT_BODY = [204, 205, 304];

/** These headers describe the transfer to the main process, not the body that the page receives. */
const DROPPED_HEADERS = ['content-encoding', 'transfer-encoding', 'content-length'];

export function hasBody({ status }: ProxyResponseHead): boolean {
  return !STATUSES_WITHOUT_BODY.includes(status);
}

/** The signal also cancels a large file that is still streaming. */
export function buildResponse(answer: ProxyFetchResponse, signal?: AbortSignal | null): Response {
  const { bodyStream, bodyBase64, bodyText } = answer;
  if (bodyStream && signal) {
    return responseOf(answer, bodyStream.pipeThrough(new TransformStream(), { signal }));
  }
  return responseOf(answer, bodyStream ?? (bodyBase64 ? decodeBase64Bytes(bodyBase64) : bodyText));
}

/** Builds a response from a headers frame, with `body` as its stream. */
export function buildStreamResponse(head: ProxyResponseHead, body: ReadableStream<Uint8Array>): Response {
  return responseOf(head, body);
}

/** Skips a header that the browser rejects, without losing the others. */
function toResponseHeaders(record: Record<string, string>): Headers {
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
