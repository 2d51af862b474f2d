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

export async function uploadedFile(call: Call): Promise<File> {
  const contentType = call.headers['content-type'] ?? '';
  const form = await new Response(call.body, { headers: { 'content-type': contentType } })
    .formData()
    .catch(() => undefined);
  const file = form?.get('file');
  if (!(file instanceof File)) throw invalid('The form needs a field "file" with a file');
  return file;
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
