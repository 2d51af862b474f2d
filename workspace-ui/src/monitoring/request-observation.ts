/*
 * Follows one request by wrapping its fetch function and the response it returns. As the request
 * advances, the wrappers update the phase, the byte count and the summary, so after a failure
 * these fields show how far it got.
 */
import type { ApiRequest, FetchFunction } from '@workspace-ui/client/kx-client';
import type { RequestObserver } from '@workspace-ui/client/request-observer';
import { randomHexId } from './hex-id';
import { routeKeyOf } from './route-key';
import type { RawDiagnostics, RequestSummary } from './telemetry';

export type RequestPhase = 'resolve-config' | 'send' | 'read-body' | 'business-envelope';

/** Collects data about a running request. Bodies are retained only when the host wants diagnostics. */
export class RequestObservation implements RequestObserver {
  phase: RequestPhase = 'resolve-config';
  /** The request's effective abort signal. */
  signal: AbortSignal | undefined;
  bytesRead = 0;
  readonly raw: RawDiagnostics = {};
  readonly summary: RequestSummary;
  readonly #keepsBodies: boolean;

  constructor(request: ApiRequest, keepsBodies: boolean) {
    this.signal = request.options?.signal;
    this.#keepsBodies = keepsBodies;
    if (keepsBodies) this.raw.requestBody = request.body;
    this.summary = {
      method: request.method,
      routeKey: routeKeyOf(request.path),
      requestAttemptId: randomHexId(16),
      requestId: null,
      httpStatus: null,
    };
  }

  watch(fetch: FetchFunction): FetchFunction {
    return async (url, init) => {
      this.phase = 'send';
      this.signal = init?.signal ?? undefined;
      // If this rejects, the phase stays at send and the summary keeps its null id and status.
      const response = await fetch(url, init);
      this.phase = 'read-body';
      this.summary.requestId = response.headers.get('x-request-id');
      this.summary.httpStatus = response.status;
      return this.#watchReading(response);
    };
  }

  #watchReading(response: Response): Response {
    const { body } = response;
    // Taken before text is replaced below and bound to the response, which the native method
    // requires as its receiver.
    const readText = response.text.bind(response);
    const count = new TransformStream<Uint8Array, Uint8Array>({
      transform: (chunk, next) => {
        this.bytesRead += chunk.byteLength;
        next.enqueue(chunk);
      },
    });
    // Wrap the body only when it is read as a stream; text readers need it untouched.
    let counted: ReadableStream<Uint8Array> | undefined;
    // Piping locks the original body, so the wrapped stream is made once and returned on later
    // reads. A response without a body still gives null.
    const takeBody = () => {
      counted ??= body?.pipeThrough(count);
      return counted ?? null;
    };
    // The phase moves on only after the whole text has arrived, so a broken read remains in
    // read-body. This path bypasses the byte counter.
    const text = async () => {
      const read = await readText();
      this.phase = 'business-envelope';
      if (this.#keepsBodies) this.raw.responseBody = read;
      return read;
    };
    return Object.defineProperties(response, { text: { value: text }, body: { get: takeBody } });
  }
}
