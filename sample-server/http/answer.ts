import { randomUUID } from 'node:crypto';
import type { OutgoingHttpHeaders, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { contentTypeOf } from './content-type';
import type { Refusal } from './refusal';

export interface Answer {
  status: number;
  headers: OutgoingHttpHeaders;
  /** Each chunk of a stream is sent as soon as it is produced. */
  body: string | Uint8Array | AsyncIterable<string | Uint8Array>;
}

export function json(value: unknown, status = 200, headers: OutgoingHttpHeaders = {}): Answer {
  return { status, headers: { 'content-type': 'application/json', ...headers }, body: JSON.stringify(value) };
}

/** Wraps a result in the envelope. The `result` key is sent even when it is null. */
export function ok(result: unknown = null, beside: { has_more?: boolean } = {}): Answer {
  return json({ status: 'ok', result, ...beside });
}

export function refused({ status, code, message, details }: Refusal): Answer {
  return json({ status: 'error', error: { code, message, details } }, status, {
    'x-request-id': randomUUID(),
  });
}

/** Sends raw content, with the media type of its name. */
export function file(content: string | Uint8Array, name: string, headers: OutgoingHttpHeaders = {}): Answer {
  return { status: 200, headers: { 'content-type': contentTypeOf(name), ...headers }, body: content };
}

export async function writeAnswer(response: ServerResponse, { status, headers, body }: Answer) {
  const streamed = typeof body !== 'string' && !(body instanceof Uint8Array);
  response.writeHead(status, streamed ? headers : { 'content-length': Buffer.byteLength(body), ...headers });
  if (!streamed) {
    response.end(body);
    return;
  }
  response.flushHeaders();
  await pipeline(Readable.from(body), response);
}
