import type { IdentityOptions } from './identity';

export type FetchFunction = (url: string, init?: RequestInit) => Promise<Response>;

export interface RequestOptions extends IdentityOptions {
  baseURL?: string;
  credentials?: RequestCredentials;
  signal?: AbortSignal;
  fetch?: FetchFunction;
}

export interface ApiRequest {
  method: string;
  path: string;
  /** Absent and null values are left out, lists repeat their name. */
  query?: Record<string, unknown>;
  /** Form data goes as it is, anything else as JSON. */
  body?: unknown;
  headers?: Record<string, string>;
  responseType?: 'json' | 'blob';
  options?: RequestOptions;
}

/** What the server wraps every JSON answer in. */
export interface ResponseEnvelope {
  /** "error" is a failure whatever the HTTP status; anything else is none. */
  status?: string;
  result?: unknown;
  has_more?: boolean;
  telemetry?: Record<string, unknown>;
  error?: { code?: string; message?: string; details?: unknown; request_id?: string };
  request_id?: string;
  ResponseMetadata?: { RequestId?: string };
}

export interface EnvelopeResult<T = unknown> {
  result: T;
  hasMore: boolean;
  telemetry?: Record<string, unknown>;
}

/** A server-sent event. */
export interface SseEvent {
  data: string;
  event?: string;
  id?: string;
  retry?: number;
}

/** Ends quietly when it is aborted, and with the error when it breaks. */
export interface ClientStream extends AsyncIterable<SseEvent> {
  abort(): void;
}

/** The one way to the server. Nothing is retried and nothing times out: the caller's signal decides. */
export interface KxClient {
  readonly baseURL: string;
  /** The answer's result; with `responseType: 'blob'` its body as a `Blob`. */
  request<T = unknown>(request: ApiRequest): Promise<T>;
  /** The result beside what the answer says about further pages. */
  requestEnvelope<T = unknown>(request: ApiRequest): Promise<EnvelopeResult<T>>;
  stream(request: ApiRequest): Promise<ClientStream>;
}
