/** A server request that the main process carries out for a caller. */
export interface ProxyFetchRequest {
  method: string;
  /** Path with query; of an absolute address only these two are used. */
  path: string;
  headers?: Record<string, string>;
  body?: string | null;
  /** A body that isn't text, sent with the content type of `headers`. */
  bodyBase64?: string;
}

export interface ProxyResponseHead {
  status: number;
  statusText: string;
  /** Names in lower case. */
  headers: Record<string, string>;
}

/** `bodyBase64` stands for every body that plain text would damage; then `bodyText` is empty. */
export interface ProxyFetchResponse extends ProxyResponseHead {
  bodyText: string;
  bodyBase64?: string;
  /** The page gets a large file this way, in place of the other two and while it still arrives. */
  bodyStream?: ReadableStream<Uint8Array<ArrayBuffer>>;
}

export type ProxyStreamFrame =
  ({ type: 'headers' } & ProxyResponseHead) | { type: 'chunk'; chunkBase64: string } | { type: 'end' };
