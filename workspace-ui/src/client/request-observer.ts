import type { ApiRequest, FetchFunction } from './kx-client';

/** Observes one request at the fetch level, through any number of client wrappers. */
export interface RequestObserver {
  watch(fetch: FetchFunction): FetchFunction;
}

const REQUEST_OBSERVER = Symbol('Quorindale.request-observer');

type ObservedRequest = ApiRequest & { [REQUEST_OBSERVER]?: RequestObserver };

export const observeRequest = (request: ApiRequest, observer: RequestObserver): ObservedRequest => ({
  ...request,
  [REQUEST_OBSERVER]: observer,
});

export const readRequestObserver = (request: ObservedRequest): RequestObserver | undefined =>
  request[REQUEST_OBSERVER];
