import { isAbortedRequest } from '../aborted-request';
import type { ApiRequest, ClientStream, KxClient } from '../kx-client';
import type { RequestFailure } from './failure-store';
import { inheritRegistration } from './scoped-client';

export type ReportFailure = (failure: Omit<RequestFailure, 'id'>) => void;

const LOCAL_FEEDBACK = Symbol('local error feedback');

type MarkedRequest = ApiRequest & { [LOCAL_FEEDBACK]?: true };

/** For a component that shows the failures of its requests itself. */
export function withLocalFeedback(client: KxClient): KxClient {
  const mark = (request: ApiRequest): MarkedRequest => ({ ...request, [LOCAL_FEEDBACK]: true });
  return inheritRegistration(client, {
    baseURL: client.baseURL,
    request: (request) => client.request(mark(request)),
    requestEnvelope: (request) => client.requestEnvelope(mark(request)),
    stream: (request) => client.stream(mark(request)),
  });
}

/** Reports each failed request, and still rethrows the error to the caller. */
export function withFailureReporting(
  client: KxClient,
  report: ReportFailure,
  defaultSignal?: AbortSignal,
): KxClient {
  const onFailure = (error: unknown, request: MarkedRequest) => {
    const signal = request.options?.signal ?? defaultSignal;
    if (request[LOCAL_FEEDBACK] || isAbortedRequest(error, signal)) return;
    try {
      report({ error, request: { method: request.method, path: request.path }, signal });
    } catch {
      // An error in the host's handler must not replace the original one.
    }
  };

  const watch = <T>(request: ApiRequest, call: Promise<T>): Promise<T> =>
    call.catch((error) => {
      onFailure(error, request);
      throw error;
    });

  return inheritRegistration(client, {
    baseURL: client.baseURL,
    request: (request) => watch(request, client.request(request)),
    requestEnvelope: (request) => watch(request, client.requestEnvelope(request)),
    async stream(request) {
      const stream = await watch(request, client.stream(request));
      return watchStream(stream, (error) => onFailure(error, request));
    },
  });
}

function watchStream(stream: ClientStream, onFailure: (error: unknown) => void): ClientStream {
  return {
    abort: () => stream.abort(),
    async *[Symbol.asyncIterator]() {
      try {
        yield* stream;
      } catch (error) {
        onFailure(error);
        throw error;
      }
    },
  };
}
