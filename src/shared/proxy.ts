/** A server request that the main process carries out for a caller. */
export interface ProxyFetchRequest {
  method: string;
  /** Path with query. The origin of an absolute URL is ignored. */
  path: string;
  headers?: Record<string, string>;
  body?: string | null;
  /** A body that isn't text, sent with the content type of `headers`. */
  bodyBase64?: string;
  /** Like `bodyBase64`, for files. */
  bodyFile?: Blob;
  /** If set, the request is refused unless this target is still the active one. */
  targetKey?: string;
}

/**
 * A header that names the file whose text a write replaces. The main process ends an earlier write of the file, and
 * doesn't send the header on.
 */
export const REPLACED_FILE_HEADER = 'x-quorindale-replaced-file';

export interface ProxyResponseHead {
  status: number;
  statusText: string;
  /** Names in lower case. */
  headers: Record<string, string>;
}

/** A body that isn't safe as text is in `bodyBase64`, and `bodyText` is then empty. */
export interface ProxyFetchResponse extends ProxyResponseHead {
  bodyText: string;
  bodyBase64?: string;
  /** Streams a large file to the page, in place of `bodyText` and `bodyBase64`. */
  bodyStream?: ReadableStream<Uint8Array<ArrayBuffer>>;
}

export type ProxyStreamFrame =
  ({ type: 'headers' } & ProxyResponseHead) | { type: 'chunk'; chunkBase64: string } | { type: 'end' };
