import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { type Fields, fieldsOf } from '@shared/untyped-input';
import { invalid } from './refusal';

/** One request, with its body fully read. */
export interface Call {
  method: string;
  path: string;
  /** The variable parts of the path, decoded. */
  params: Record<string, string>;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Buffer<ArrayBuffer>;
  /** Aborts when the client disconnects. */
  signal: AbortSignal;
  /** Resolves when the response ends. `complete` is false if the client disconnected early. */
  ended: Promise<{ status: number; complete: boolean }>;
}

export async function readCall(
  request: IncomingMessage,
  connection: Pick<Call, 'signal' | 'ended'>,
): Promise<Call> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece);
  const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost');
  return {
    method: request.method ?? 'GET',
    path: pathname,
    params: {},
    query: searchParams,
    headers: request.headers,
    body: Buffer.concat(pieces),
    ...connection,
  };
}

export function bodyFields(call: Call): Fields {
  if (call.body.length === 0) return {};
  try {
    return fieldsOf(JSON.parse(call.body.toString('utf8')));
  } catch {
    throw invalid('The body is not valid JSON');
  }
}

/** Reads a form whose only field is a file. `Response.formData` would take seconds for a large one. */
export function uploadedFile({ headers, body }: Call): { name: string; content: Uint8Array } {
  const boundary = /boundary="?([^";]+)/.exec(headers['content-type'] ?? '')?.[1];
  const headEnd = body.indexOf('\r\n\r\n');
  const end = body.lastIndexOf(`\r\n--${boundary}--`);
  const name = /\bname="file"; filename="([^"]*)"/.exec(body.toString('utf8', 0, headEnd))?.[1];
  if (!boundary || name === undefined || end < headEnd)
    throw invalid('The form needs a field "file" with a file');
  const escaped = /%(0A|0D|22)/g;
  return { name: name.replace(escaped, decodeURIComponent), content: body.subarray(headEnd + 4, end) };
}

export function header(call: Call, name: string): string | undefined {
  const value = call.headers[name];
  return Array.isArray(value) ? value[0] : value;
}

/** Validates a required, non-empty string from the query or body. */
export function required(value: unknown, name: string): string {
  if (typeof value !== 'string' || value === '') throw invalid(`"${name}" is missing`);
  return value;
}

/** Reads an integer from the query, or returns the fallback if it is absent. */
export function queryNumber(query: URLSearchParams, name: string, fallback: number): number {
  const text = query.get(name);
  if (text === null || text === '') return fallback;
  const value = Number(text);
  if (!Number.isInteger(value)) throw invalid(`"${name}" is not a whole number`);
  return value;
}
