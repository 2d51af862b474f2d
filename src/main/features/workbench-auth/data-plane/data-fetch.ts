import type { Blob } from 'node:buffer';
import type { FormData, Response } from 'undici';

export interface DataRequest {
  method: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array | Blob | FormData;
  signal?: AbortSignal;
  /** Marks an event stream, which has no timeout for its first byte. */
  isStream?: boolean;
}

/**
 * Sends a request to the active server with the active connection's credentials. The path begins with "/".
 * Throws transport errors, and resolves for every HTTP status.
 */
export type DataFetch = (pathWithQuery: string, request: DataRequest) => Promise<Response>;
