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
  /** Form data is sent as it is, anything else as JSON. */
  body?: unknown;
  headers?: Record<string, string>;
  responseType?: 'json' | 'blob';
  /** Called with the headers of a response whose status is a success, before its body is read. */
  onHeaders?(headers: Headers): void;
  options?: RequestOptions;
}

/**
 * The envelope around every JSON response from the server.
 * @public
 */
export interface ResponseEnvelope {
  /** "error" means failure, whatever the HTTP status. */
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
  /** An error that the server reports inside a success. Only an import counts it as a failure. */
  message?: string;
}

/** A server-sent event. */
export interface SseEvent {
  data: string;
  event?: string;
  id?: string;
  retry?: number;
}

/** Iteration ends normally on abort, and throws if the stream fails. */
export interface ClientStream extends AsyncIterable<SseEvent> {
  abort(): void;
}

/** The client for all server requests. It has no retries or timeouts; callers abort through their signal. */
export interface KxClient {
  readonly baseURL: string;
  /** Returns the response's result or, with `responseType: 'blob'`, its body as a `Blob`. */
  request<T = unknown>(request: ApiRequest): Promise<T>;
  /** Returns the result together with the response's paging fields. */
  requestEnvelope<T = unknown>(request: ApiRequest): Promise<EnvelopeResult<T>>;
  stream(request: ApiRequest): Promise<ClientStream>;
}
