import type { FormData, Response } from 'undici';

export interface DataRequest {
  method: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array | FormData;
  signal?: AbortSignal;
  /** An event stream: its first word may take as long as it likes. */
  isStream?: boolean;
}

/**
 * Sends a request to the active server with the rights of the active connection. The path begins
 * with "/". Raises what the transport raises; every HTTP status is an answer.
 */
export type DataFetch = (pathWithQuery: string, request: DataRequest) => Promise<Response>;
