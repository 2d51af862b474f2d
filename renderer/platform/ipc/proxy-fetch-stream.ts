import type { ProxyFetchRequest, ProxyStreamFrame } from '@shared/proxy';
import { decodeBase64Bytes } from './base64-bytes';
import { buildStreamResponse, createAbortError, hasBody } from './proxy-fetch-response';
import type { StreamObserver } from './transport';

export type ProxyStreamOpener = (
  request: ProxyFetchRequest,
  observer: StreamObserver<ProxyStreamFrame>,
) => () => void;

/** Resolves with the response as soon as its headers arrive, and streams the body. */
export function streamProxyFetch(
  open: ProxyStreamOpener,
  request: ProxyFetchRequest,
  signal?: AbortSignal | null,
): Promise<Response> {
  if (signal?.aborted) return Promise.reject(createAbortError());
  return new Promise((resolve, reject) => {
    let body: ReadableStreamDefaultController<Uint8Array> | null = null;
    let hasHead = false;
    let isFinished = false;
    let unsubscribe: (() => void) | null = null;

    const close = () => {
      try {
        unsubscribe?.();
      } catch {
        // Without a bridge there is nothing left to close.
      }
    };
    /** Returns false if the call had already finished. Closing the stream also aborts the server request. */
    const finish = () => {
      if (isFinished) return false;
      isFinished = true;
      signal?.removeEventListener('abort', abort);
      close();
      return true;
    };
    const succeed = () => finish() && body?.close();
    const fail = (error: unknown) => {
      if (!finish()) return;
      if (hasHead) body?.error(error);
      else reject(error);
    };
    const abort = () => fail(createAbortError());
    signal?.addEventListener('abort', abort, { once: true });

    const next = (frame: ProxyStreamFrame) => {
      if (isFinished) return;
      if (frame.type === 'end') succeed();
      if (frame.type === 'chunk' && frame.chunkBase64) body?.enqueue(decodeBase64Bytes(frame.chunkBase64));
      if (frame.type !== 'headers' || hasHead) return;
      hasHead = true;
      const stream = new ReadableStream<Uint8Array>({
        start: (controller) => {
          body = controller;
        },
        cancel: () => void finish(),
      });
      resolve(buildStreamResponse(frame, stream));
      if (!hasBody(frame)) succeed();
    };
    const complete = () => {
      if (hasHead) succeed();
      else fail(new Error('Stream ended before response headers arrived'));
    };

    unsubscribe = open(request, { next, complete, error: fail });
    // The stream may have failed synchronously, before it could be closed.
    if (isFinished) close();
  });
}
